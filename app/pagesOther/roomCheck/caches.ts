import type { StocktakeLine } from "@contract/stocktake";
import { onBeforeUnmount, ref, watch, type Ref } from "vue";
import { onHide, onUnload, useScreen } from "@/platform/screens";
import { _err } from "@/trait/feedback";
import { getStorageSync, removeStorageSync, setStorageSync, takeStorageSync } from "@/trait/storage";
import { ticked, type BatchEntry, type SerialEntry } from "./counts";

const GOODS = "roomCheckGoodsCfg";
const BATCHES = "roomCheckBatchCfg";
const SERIALS = "roomCheckSnCfg";
/** The entry written last, for the screen that asked for it. */
const last = (key: string) => `${key}Last`;
export const EDITED = "roomCheckEditData";
/** From a correction of one goods: "1" saves it, "2" leaves. */
export const QUICK_BACK = "quickPdBack";

/** A full storage must not cost the count: the screen stays with all it holds. */
export function store(key: string, value: unknown): boolean {
  const isStored = setStorageSync(key, value);
  if (!isStored) _err("手机存储空间不足，请先保存当前盘点");
  return isStored;
}

interface Caches {
  lines: StocktakeLine[];
  batches: BatchEntry[];
  serials: SerialEntry[];
}
export const readCount = (): Caches => ({
  lines: (getStorageSync<{ checkedList?: StocktakeLine[] }>(GOODS) || {}).checkedList ?? [],
  batches: getStorageSync<BatchEntry[]>(BATCHES) || [],
  serials: getStorageSync<SerialEntry[]>(SERIALS) || [],
});

/** What was counted by batch and serial number belongs to its line, and leaves the count with it. */
export function storeLines(lines: readonly StocktakeLine[]): boolean {
  const kept = new Set(ticked(lines).map(({ mid }) => String(mid)));
  const { batches, serials } = readCount();
  const isKept = ({ mid }: { mid: string }) => kept.has(String(mid));
  if (!batches.every(isKept)) setStorageSync(BATCHES, batches.filter(isKept));
  if (!serials.every(isKept)) setStorageSync(SERIALS, serials.filter(isKept));
  return store(GOODS, { checkedNums: lines.length, checkedList: lines });
}

function storeEntry<Entry extends { theId: string }>(key: string, entries: Entry[], entry: Entry): boolean {
  const others = entries.filter(({ theId }) => theId !== entry.theId);
  return store(key, [...others, entry]) && store(last(key), entry);
}
export const storeBatches = (entry: BatchEntry) => storeEntry(BATCHES, readCount().batches, entry);
export const storeSerials = (entry: SerialEntry) => storeEntry(SERIALS, readCount().serials, entry);
export const takeBatches = () => takeStorageSync<BatchEntry>(last(BATCHES)) || undefined;
export const takeSerials = () => takeStorageSync<SerialEntry>(last(SERIALS)) || undefined;

export function setCount({ lines, batches, serials }: Caches) {
  store(GOODS, { checkedNums: lines.length, checkedList: lines });
  store(BATCHES, batches);
  store(SERIALS, serials);
}
export function clearCount() {
  for (const key of [GOODS, BATCHES, SERIALS, last(BATCHES), last(SERIALS), QUICK_BACK]) removeStorageSync(key);
}

/** Long enough not to write after every digit. */
const PAUSE = 500;

/**
 * What is entered on a counting screen. A phone that ends the application in the background, or a reload, finds it
 * again; a screen that is opened starts afresh.
 */
export function keepEntered<T>(key: string, start: () => T): Ref<T> {
  const kept = useScreen().isRestored && getStorageSync<T>(key);
  const value = ref(kept || start()) as Ref<T>;
  let timer = 0;
  const write = () => {
    clearTimeout(timer);
    if (timer) setStorageSync(key, value.value);
    timer = 0;
  };
  watch(value, () => {
    clearTimeout(timer);
    timer = window.setTimeout(write, PAUSE);
  });
  const hidden = () => document.visibilityState === "hidden" && write();
  document.addEventListener("visibilitychange", hidden);
  window.addEventListener("pagehide", write);
  onHide(write);
  onUnload(() => {
    clearTimeout(timer);
    timer = 0;
    removeStorageSync(key);
  });
  onBeforeUnmount(() => {
    document.removeEventListener("visibilitychange", hidden);
    window.removeEventListener("pagehide", write);
  });
  return value;
}
