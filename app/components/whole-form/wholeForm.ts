import { ref } from "vue";
import { cfgUiFeedback } from "@/config/feedback";
import { navigationDelayCfg } from "@/config/routes";
import { onceHere, onShow, stack, useScreen, whileHere } from "@/platform/screens";
import { isRootOk, type Root } from "@/trait/auth";
import { endDraft, keepPart, renewDraft, resumeStored } from "@/trait/drafts";
import type { Waiting } from "@/trait/asked";
import { _err, _errRoot, _suc } from "@/trait/feedback";
import { useSave } from "@/trait/formSubmit";
import { tellBelow } from "@/trait/handBacks";
import { navigateBack } from "@/trait/navigation";
import { postByToken, type OnRefused, type Params } from "@/trait/request";

/** Whoever came by the address alone, without the right, is told and led back. */
export function demandRoot(root: Root): boolean {
  if (isRootOk(root)) return true;
  _errRoot();
  whileHere(navigationDelayCfg.delay, navigateBack, useScreen());
  return false;
}

type SavedWholeKey = "rootSaved" | "authSaved" | "merchantRiseSaved";

interface WholeOptions<Loaded> {
  /** Who may come here; without it everybody. */
  root?: Root;
  /** Gives nothing once the user has been told why. */
  ask: (onRefused: OnRefused) => Promise<{ info: Loaded } | undefined>;
  take: (loaded: Loaded) => void;
  /** Everything that is entered or goes along with it, by names of its own. */
  parts: Record<string, object>;
  /** Other screens may have handed something back; the form is there, and on top. */
  onHandBack?: () => void;
}

/** What a screen edits as a whole. Nothing is saved before it has arrived: an empty form would wipe what is stored. */
export function useWhole<Loaded>({ root, ask, take, parts, onHandBack }: WholeOptions<Loaded>) {
  const screen = useScreen();
  const state = ref<Waiting>("loading");
  /** Why it did not come, where the server has said so. */
  const problem = ref("");
  const { saving, once, again } = useSave();
  for (const [name, part] of Object.entries(parts)) keepPart(name, part);

  const takeHandBacks = () => {
    if (state.value === "ready" && stack.top() === screen) onHandBack?.();
  };
  onShow(takeHandBacks);

  async function load() {
    state.value = "loading";
    problem.value = "";
    const loaded = await ask((why) => {
      problem.value = why;
    });
    if (!loaded) {
      state.value = "failed";
      return;
    }
    take(loaded.info);
    await resumeStored(screen);
    state.value = "ready";
    takeHandBacks();
  }
  if (!root || demandRoot(root)) void load();
  else {
    state.value = "failed";
    problem.value = cfgUiFeedback.errRootTips;
  }

  /** Tells `done`, or what the server says. Posted twice it is the same as once, so it needs no key. */
  const post = (to: string, form: Params, done = "") =>
    once(async () => {
      if (state.value !== "ready") return false;
      const { ok, message } = await postByToken(to, form);
      if (ok) {
        endDraft(screen);
        _suc(done || message);
      } else _err(message);
      return ok;
    });

  return {
    state,
    problem,
    saving,
    load,
    post,
    /** The form stays open after a save, for the next one. */
    again() {
      again();
      renewDraft(screen);
    },
    /** Saves, and hands back under the key that it was done. */
    async saveAndLeave(to: string, form: Params, savedKey: SavedWholeKey, wait: number = navigationDelayCfg.delay) {
      if (!(await post(to, form))) return;
      tellBelow(screen, savedKey, "true");
      onceHere(wait, navigateBack, screen);
    },
  };
}
