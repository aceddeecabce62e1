import type { LabelPrintEntry } from "@contract/labels/job";
import { onScopeDispose, ref } from "vue";
import { _err, _loading, downFile, getFullLink } from "@/trait";

/** Goods and items of a job, as the server is asked for them. */
export const idString = (entries: readonly LabelPrintEntry[]) =>
  JSON.stringify(entries.map(({ id, aid }) => ({ id, aid })));

/** A picture of the labels, drawn by the server. Only the answer to the last question counts. */
export function usePreview() {
  const picture = ref("");
  const hasFailed = ref(false);
  let asked = "";
  let count = 0;

  function show(link: string) {
    URL.revokeObjectURL(picture.value);
    picture.value = link;
  }
  async function load(tplId: string, entries: readonly LabelPrintEntry[]) {
    const wanted = { id: btoa(idString(entries)), tplId };
    const turn = ++count;
    // Who comes back from choosing a printer still sees the labels.
    if (asked !== wanted.tplId + wanted.id) show("");
    asked = wanted.tplId + wanted.id;
    hasFailed.value = false;
    _loading("加载中");
    const { file, fault } = await downFile(getFullLink("/goods/downPdf", wanted));
    if (turn !== count) return;
    if (file) show(URL.createObjectURL(file));
    else {
      hasFailed.value = !picture.value;
      _err(fault || "加载失败请稍后重试");
    }
  }
  onScopeDispose(() => {
    count++;
    show("");
  });
  return { picture, hasFailed, load };
}
