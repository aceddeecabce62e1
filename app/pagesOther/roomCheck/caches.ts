import type { BatchEntry, SerialEntry, StocktakeLine } from "@contract/stocktake";
import { shallowRef, type ShallowRef } from "vue";
import {
  _err,
  dropHandBack,
  getStorageSync,
  handBack,
  keepForm,
  ownKey,
  removeStorageSync,
  setStorageSync,
  takeBack,
} from "@/trait";
import { isOne } from "@/trait/logic/goods";
import { ticked, type Entries } from "./counts";

const GOODS = "roomCheckGoodsCfg";
/** Lines that were scanned since all were stored: 3,000 of them take too long to write after each scan. */
const SCANNED = "roomCheckScanned";
const MOST_SCANNED = 100;
const BATCHES = "roomCheckBatchCfg";
const SERIALS = "roomCheckSnCfg";
/** The entry written last, for the screen that asked for it. */
const LAST_BATCHES = "roomCheckBatchCfgLast";
const LAST_SERIALS = "roomCheckSnCfgLast";
export const EDITED = "roomCheckEditData";
/** Codes of a matched quick count: the next scan of one adds to its line. */
export const MATCHED = "roomCheckMatched";
/** From a correction of one goods: "1" saves it, "2" leaves. */
export const QUICK_BACK = "quickPdBack";

/** A full storage must not cost the count: the screen stays with all it holds. */
function store(key: string, value: unknown): boolean {
  const isStored = setStorageSync(ownKey(key), value);
  if (!isStored) _err("手机存储空间不足，请先保存当前盘点");
  return isStored;
}

const read = <T>(key: string) => getStorageSync<T>(ownKey(key));

interface Caches extends Entries {
  lines: readonly StocktakeLine[];
}
export const readEntries = (): Entries => ({
  batches: read<BatchEntry[]>(BATCHES) || [],
  serials: read<SerialEntry[]>(SERIALS) || [],
});
const readScanned = () => read<StocktakeLine[]>(SCANNED) || [];
function readLines(): StocktakeLine[] {
  const { checkedList = [] } = read<{ checkedList?: StocktakeLine[] }>(GOODS) || {};
  const lines = new Map([...checkedList, ...readScanned()].map((line) => [line.mid, line]));
  return [...lines.values()];
}
export const readCount = (): Caches => ({ lines: readLines(), ...readEntries() });

function writeLines(lines: readonly StocktakeLine[]): boolean {
  const isStored = store(GOODS, { checkedNums: lines.length, checkedList: lines });
  if (isStored) removeStorageSync(ownKey(SCANNED));
  return isStored;
}
/** Stores one line of these, which was scanned. */
export function storeScanned(line: StocktakeLine, lines: readonly StocktakeLine[]): boolean {
  const scanned = [...readScanned().filter(({ mid }) => mid !== line.mid), line];
  return scanned.length > MOST_SCANNED ? writeLines(lines) : store(SCANNED, scanned);
}

const isCountedApart = ({ isBatch, isSerial }: StocktakeLine) => isOne(isBatch) || isOne(isSerial);

/**
 * What was counted by batch and serial number belongs to its line, and leaves the count with it. Without it the line's
 * own figures would promise what is never booked: chosen again, such a line starts anew.
 */
export function storeLines(lines: readonly StocktakeLine[]): boolean {
  if (!writeLines(lines.filter((line) => line.checked === "true" || !isCountedApart(line)))) return false;
  const kept = new Set(ticked(lines).map(({ mid }) => String(mid)));
  const { batches, serials } = readEntries();
  const isKept = ({ mid }: { mid: string }) => kept.has(String(mid));
  if (!batches.every(isKept)) store(BATCHES, batches.filter(isKept));
  if (!serials.every(isKept)) store(SERIALS, serials.filter(isKept));
  return true;
}

const storeEntry = <Entry extends { theId: string }>(key: string, entries: readonly Entry[], entry: Entry): boolean =>
  store(key, [...entries.filter(({ theId }) => theId !== entry.theId), entry]);
export const storeBatches = (entry: BatchEntry) =>
  storeEntry(BATCHES, readEntries().batches, entry) && handBack(LAST_BATCHES, entry);
/** On the bill itself; no screen waits for the answer. */
export const storeScannedSerials = (entry: SerialEntry) => storeEntry(SERIALS, readEntries().serials, entry);
export const storeSerials = (entry: SerialEntry) => storeScannedSerials(entry) && handBack(LAST_SERIALS, entry);
export const takeBatches = () => takeBack(LAST_BATCHES);
export const takeSerials = () => takeBack(LAST_SERIALS);

export function entriesOf({ mid }: StocktakeLine): Entries {
  const { batches, serials } = readEntries();
  return {
    batches: batches.filter((entry) => entry.mid === mid),
    serials: serials.filter((entry) => entry.mid === mid),
  };
}
/** Lays them over those that the count holds. */
export function addEntries({ batches, serials }: Entries) {
  for (const entry of batches) storeEntry(BATCHES, readEntries().batches, entry);
  serials.forEach(storeScannedSerials);
}
export function setEntries({ batches, serials }: Entries) {
  store(BATCHES, batches);
  store(SERIALS, serials);
}

/** Before the chooser was opened: there, counts by batch and serial number are stored at once. */
const FOUND = "roomCheckFound";
export const beginChoice = () => store(FOUND, readEntries());
export const endChoice = () => removeStorageSync(ownKey(FOUND));
/** It was left without 确认选择, or closed with the application. */
export function undoChoice() {
  const found = read<Entries>(FOUND);
  if (found) setEntries(found);
  endChoice();
}

export function setCount({ lines, ...entries }: Caches) {
  endChoice();
  writeLines(lines);
  setEntries(entries);
}
export function clearCount() {
  for (const key of [FOUND, GOODS, SCANNED, BATCHES, SERIALS]) removeStorageSync(ownKey(key));
  for (const key of [MATCHED, QUICK_BACK, LAST_BATCHES, LAST_SERIALS] as const) dropHandBack(key);
}

/**
 * What is entered on a counting screen, which begins with what the count holds; the value is replaced, never changed in
 * itself.
 */
export function keepEntered<T>(start: () => T): ShallowRef<T> {
  const entered = shallowRef(start());
  keepForm({ entered }, entered.value);
  return entered;
}
