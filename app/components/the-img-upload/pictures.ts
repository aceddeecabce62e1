import { nextTick, onBeforeUnmount, reactive, ref, type Ref } from "vue";
import { thumbOf } from "@contract/picture";
import { _err } from "@/trait/feedback";
import { holdSaves } from "@/trait/formSubmit";
import type { Uploaded } from "@/trait/upload";

export interface Picture {
  /** What the field shows: a small version, or the phone's own file while it is uploaded. */
  url: string;
  /** The stored picture in full size; "" while it is uploaded. */
  urlBig: string;
  status: "uploading" | "success";
  message: string;
}

/** The pictures of one field, and their way to the server. */
export function usePictures(upload: (file: File) => Promise<Uploaded>, changed: (addresses: string) => void) {
  const pictures = ref([]) as Ref<Picture[]>;

  const stored = (url: string, urlBig = ""): Picture => ({
    url,
    urlBig: urlBig || url,
    status: "success",
    message: "",
  });
  const has = (picture: Picture) => pictures.value.includes(picture);
  const remove = (picture: Picture) => void (pictures.value = pictures.value.filter((one) => one !== picture));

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

  /** Answers find their picture by itself, not by its place: others may come and go meanwhile. */
  async function send(file: File, picture: Picture) {
    const uploaded = await upload(file);
    if (!has(picture)) return;
    if (uploaded.fault === undefined) Object.assign(picture, stored(thumbOf(uploaded.address), uploaded.address));
    else {
      remove(picture);
      _err(uploaded.fault);
    }
  }

  /** Uploads that began before the last filling count no more. */
  let fillings = 0;

  async function add(files: File[]) {
    const begun = fillings;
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
      if (has(picture)) await send(file, picture);
      URL.revokeObjectURL(local);
    }
    if (files.length && begun === fillings) await report();
  }

  function fill(now: Picture[]) {
    fillings++;
    pictures.value = now;
  }
  onBeforeUnmount(() => fill([]));
  onBeforeUnmount(
    holdSaves(() => (pictures.value.some(({ status }) => status === "uploading") ? "图片上传中，请稍候再保存" : "")),
  );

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
