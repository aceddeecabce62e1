import { ref } from "vue";
import { navigationDelayCfg } from "@/config/routes";
import { onceHere, useScreen, whileHere } from "@/platform/screens";
import { isRootOk, type Root } from "@/trait/auth";
import { _err, _errRoot, _suc } from "@/trait/feedback";
import { useSave } from "@/trait/formSubmit";
import { nbWithP } from "@/trait/handBacks";
import { navigateBack } from "@/trait/navigation";
import { getEditInfo, postByToken, type Params } from "@/trait/request";

/** Whoever came by the address alone, without the right, is told and led back. */
export function demandRoot(root: Root): boolean {
  if (isRootOk(root)) return true;
  _errRoot();
  whileHere(navigationDelayCfg.delay, navigateBack, useScreen());
  return false;
}

/** What a screen edits as a whole. Nothing is saved before it has arrived: an empty form would wipe what is stored. */
export function useWhole<Loaded>(root: Root, path: string, params: Params, take: (loaded: Loaded) => void) {
  const screen = useScreen();
  const state = ref<"loading" | "failed" | "ready">("loading");
  const { saving, once, again } = useSave();

  async function load() {
    state.value = "loading";
    const loaded = await getEditInfo<Loaded>(path, params);
    if (loaded) take(loaded.info);
    state.value = loaded ? "ready" : "failed";
  }
  if (demandRoot(root)) void load();

  /** Tells `done`, or what the server says. Posted twice it is the same as once, so it needs no key. */
  const post = (to: string, form: Params, done = "") =>
    once(async () => {
      if (state.value !== "ready") return false;
      const { ok, message } = await postByToken(to, form);
      if (ok) _suc(done || message);
      else _err(message);
      return ok;
    });

  return {
    state,
    saving,
    load,
    post,
    again,
    /** Saves, and hands back under the key that it was done. */
    async saveAndLeave(to: string, form: Params, savedKey: "rootSaved" | "authSaved") {
      if (await post(to, form)) onceHere(navigationDelayCfg.delay, () => nbWithP(savedKey, "true"), screen);
    },
  };
}
