import { ref } from "vue";
import { photograph } from "@/platform/pictures";
import { onUnload } from "@/platform/screens";
import { downFile, type Downloaded } from "@/trait/download";
import { _err, _hideLoading, _loading } from "@/trait/feedback";

/** A paper as a photo of this phone. A new one takes the place of the last once it is there. */
export function usePaperPicture() {
  const address = ref("");
  const hasFailed = ref(false);
  let photo: Blob | undefined;
  let asked = 0;

  function show(next: string) {
    if (address.value) URL.revokeObjectURL(address.value);
    address.value = next;
  }
  onUnload(() => {
    asked++;
    _hideLoading(); // what goes on is nothing to the screen below
    show("");
  });

  /** `find` gives the signed address of the paper; none when the user was told why there is none. */
  async function load(find: () => string | undefined | Promise<string | undefined>) {
    const turn = ++asked;
    hasFailed.value = false;
    const link = await find();
    if (turn !== asked) return;
    if (link) _loading("加载中");
    const { file, fault }: Downloaded = link ? await downFile(link) : {};
    const made = file && (await photograph(file));
    if (turn !== asked) return;
    hasFailed.value = !made && !photo;
    if (!made) {
      if (link) _err(fault || "图片加载失败请稍后重试");
      return;
    }
    photo = made;
    show(URL.createObjectURL(made));
  }

  return { address, hasFailed, load, photo: () => photo };
}
