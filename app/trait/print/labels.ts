/*
 * Hands a label job over in three entries, opens the print screen, and puts the job together again
 * in `readJob`. The chosen template is kept apart from it, in storage under two keys.
 */
import type { LabelPrintEntry } from "@contract/labels/job";
import { handOver, seeHandBack } from "../handBacks";
import { jump } from "../navigation";
import { getStorageSync, setStorageSync } from "../storage";

/** What the label screen prints; it stays for a reload. */
interface StoredJob {
  entries: LabelPrintEntry[];
  /** How many goods and labels that is. */
  goods: number;
  nums: number;
}

export function openLabels(
  { entries, goods, nums }: StoredJob,
  { type, isByStock }: { type: "list" | "detail"; isByStock: boolean },
) {
  // `&&` stops at the first entry that is not handed over, so the screen never opens on half a
  // job.
  const isReady =
    handOver("label_print_list", JSON.stringify(entries)) &&
    handOver("label_print_goods", goods) &&
    handOver("label_print_nums", nums);
  if (isReady) jump("nt", "/pagesBase/goods/print", { type, isByStock: isByStock ? "1" : "0" });
}

/**
 * A missing entry counts as empty: no labels, 0 goods.
 */
export const readJob = (): StoredJob => ({
  entries: JSON.parse(seeHandBack("label_print_list") ?? "[]") as LabelPrintEntry[],
  goods: seeHandBack("label_print_goods") ?? 0,
  nums: seeHandBack("label_print_nums") ?? 0,
});

const ID = "label_print_tpl_id";
const NAME = "label_print_tpl_name";
/**
 * Always text: an id stored as 7 reads back as "7".
 */
export const readTemplate = () => ({
  id: String(getStorageSync(ID) || ""),
  name: String(getStorageSync(NAME) || ""),
});
export function rememberTemplate({ id, name }: { id: string | number; name: string }) {
  setStorageSync(ID, id);
  setStorageSync(NAME, name);
}
