import { inject, nextTick, onBeforeUnmount, reactive, ref, type Ref } from "vue";
import { thumbOf } from "@contract/picture";
import { ENTRY } from "@/platform/screens";
import { _err } from "@/trait/feedback";
import { holdSaves } from "@/trait/openQuestions";
import { until } from "@/trait/until";
import type { Uploaded } from "@/trait/upload";

interface Picture {
  /** What the field shows: a small version, or the phone's own file while it is uploaded. */
  url: string;
  /** The stored picture in full size; "" while it is uploaded. */
  urlBig: string;
  status: "uploading" | "success";
  message: string;
}

/** The pictures of one field, and their way to the server. */
export function usePictures(upload: (file: File) => Promise<Uploaded>, changed: (addresses: string) => void) {
  const screen = inject(ENTRY, undefined);
  const pictures = ref([]) as Ref<Picture[]>;

  const stored = (url: string, urlBig = ""): Picture => ({
    url,
    urlBig: urlBig || url,
    status: "success",
    message: "",
  });
  const has = (picture: Picture) => pictures.value.includes(picture);
  const remove = (picture: Picture) => {
    pictures.value = pictures.value.filter((one) => one !== picture);
  };

  /** A picture that is still on its way has no address yet: the phone's own never leaves the field. */
  const getRetString = () =>
    pictures.value
      .map(({ urlBig }) => urlBig)
      .filter(Boolean)
      .join(",");

  async function report() {
    await nextTick();
    changed(getRetString());
  }

  /**
   * Answers find their picture by itself, not by its place: others may come and go meanwhile, and nobody waits for one
   * that was taken out. false when it was refused.
   */
  async function send(file: File, picture: Picture): Promise<boolean> {
    const uploaded = await Promise.race([upload(file), until(() => !has(picture))]);
    if (!uploaded || !has(picture)) return true;
    if (uploaded.fault === undefined) Object.assign(picture, stored(thumbOf(uploaded.address), uploaded.address));
    else {
      remove(picture);
      _err(uploaded.fault);
    }
    return uploaded.fault === undefined;
  }

  /** Uploads that began before the last filling count no more. */
  let fillings = 0;

  async function bring(files: File[]): Promise<boolean> {
    const begun = fillings;
    let isWhole = true;
    const added = files.map((file) => {
      const local = URL.createObjectURL(file);
      return {
        file,
        local,
        picture: reactive<Picture>({ url: local, urlBig: "", status: "uploading", message: "上传中" }),
      };
    });
    pictures.value.push(...added.map(({ picture }) => picture));
    for (const { file, local, picture } of added) {
      if (has(picture)) isWhole = (await send(file, picture)) && isWhole;
      URL.revokeObjectURL(local);
    }
    if (files.length && begun === fillings) await report();
    return isWhole;
  }
  function add(files: File[]) {
    const coming = bring(files);
    holdSaves(coming, screen);
    return coming;
  }

  function fill(now: Picture[]) {
    fillings++;
    pictures.value = now;
  }
  onBeforeUnmount(() => fill([]));

  return {
    pictures,
    add,
    remove(picture: Picture) {
      remove(picture);
      return report();
    },
    initOne: (address: string, full?: string) => fill(address ? [stored(address, full)] : []),
    initList: (addresses: readonly string[], full: readonly string[] = []) =>
      fill(addresses.map((address, index) => stored(address, full[index]))),
    reset: () => fill([]),
    getRetString,
    getRetArr: () => pictures.value,
  };
}
