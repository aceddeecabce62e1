import type { BillLine, BillKind } from "@contract/bills";
import type { MeantGoods } from "@contract/replies/orderText";
import type { BatchEntry, SerialEntry, StocktakeLine } from "@contract/stocktake";
import { cfgUiFeedback } from "@/config/feedback";
import { stack, type Entry } from "@/platform/screens";
import { tabStore } from "@/platform/storage";
import { _err } from "./feedback";
import type { AccountSplit, OpenBillPick } from "./logic/form/settle";
import type { Named } from "./logic/global/lookups";
import { navigateBack } from "./navigation";
import type { Params } from "./request";

type Value = string | number;

/** Kinds of record, as the keys of their lists name them. */
export type RecordName =
  | "account"
  | "attr"
  | "attribute"
  | "brand"
  | "costtype"
  | "customer"
  | "customerClass"
  | "goods"
  | "goodsClass"
  | "gpType"
  | "merchant"
  | "numberRule"
  | "salesman"
  | "supplier"
  | "supplierClass"
  | "unit"
  | "user"
  | "warehouse";
/** The list of goods hands back whole lines, see below. */
export type PickedRecord = Exclude<RecordName, "goods">;

/** The picked record; the second warehouse is that of a transfer or an assembly. */
export type PickKey = `${PickedRecord | "towarehouse"}ChooseRet`;
/** The granted records, as JSON. */
export type GrantKey = `${RecordName | "dbWarehouse"}Grant`;
/** The saved row for the list below, or "true" when it has to load anew. */
export type SavedKey = `${RecordName}Saved`;
/** 1: the list of these bills has to load anew. */
type RefreshKey = `${BillKind}Refresh`;
/** The open bills that a money bill settles. */
type OpenBillsKey = `${"gather" | "payment" | "hx_yus" | "hx_yuf" | "hx_ygs" | "hx_ygf"}BillCfgRet`;

/** What has changed, for whichever screen shows it next. */
interface News extends Record<SavedKey, "true" | { id?: unknown }>, Record<RefreshKey, 1> {
  merchantRiseSaved: "true";
  rootSaved: "true";
  authSaved: "true";
  /** The company's own data now stands on its print templates. */
  rplBack: "1";
  /** The stock of what was opened has been corrected. */
  quickPdSaveBack: "1";
  /** A count was deleted. */
  delBack: "1";
}

/** What one screen hands to another: who writes a key and who reads it agree here. */
interface HandBacks extends Record<PickKey, Named>, Record<GrantKey, string>, Record<OpenBillsKey, OpenBillPick> {
  addChooseRet: { contacts?: string; tel?: string; add?: string };

  /** Lines for the bill that opened the chooser. */
  goodsChooseRet: readonly BillLine[];
  /** In place of the goods that a text was taken for. */
  changeCfmRet: MeantGoods;
  /** The bill being made holds lines that were read from a text. */
  aiChoose: 1;
  /** To the line editor, and from there back to the bill. */
  cartEditData: BillLine;
  cartEditDataRet: BillLine;
  cartCopyDataRet: BillLine;
  cartDel: BillLine;
  /** Of an assembly bill: "1" for the goods it uses up, "2" for those it makes. */
  isPackdisSource: "" | "1" | "2";

  batchCfgRet: StockPlace;
  productTimeCfgRet: StockPlace;
  snCfgRet: readonly string[];
  /** Serial numbers for which a bill was refused. */
  serialStatusFail: readonly string[];

  accountCfgRet: Omit<AccountSplit, "totalMoney"> & { totalMoney: Value };
  /** To the chooser of a statement's period, and back. */
  cycleCfgRet: Period;
  /** Expenses of a bill: their list as it is posted, and their sum. */
  otherCostJson: string;
  otherCostVal: Value;

  /** To a report's detail: what its figures were asked by. */
  profitGoodsDetailParams: Params;
  purchaseAnaGoodsDetailParams: Params;
  /** The labels to print, as JSON, and how many goods and labels these are. */
  label_print_list: string;
  label_print_goods: number;
  label_print_nums: number;

  /** To the editor of a counted line. */
  roomCheckEditData: StocktakeLine;
  /** What was counted of a line by batch or serial number. */
  roomCheckBatchCfgLast: BatchEntry;
  roomCheckSnCfgLast: SerialEntry;
  /** The codes of a quick count that were matched. */
  roomCheckMatched: readonly string[];
  /** From a correction of one goods: "1" saves it, "2" leaves. */
  quickPdBack: "1" | "2";
}
type Handed = News & HandBacks;

/** The period of a statement. The server knows the bounds of a named one. */
export interface Period {
  cycleId: "all" | "month" | "monthBef" | "other";
  cycleName: string;
  /** Of "other" alone. */
  startTime?: string;
  endTime?: string;
}

/** Where in a warehouse the goods of a line lie. */
interface StockPlace {
  batch?: string;
  product_time_str?: string;
  nums?: Value;
}

/** Whose a value is. What a screen hands to the one that it opens is its own: it is asker and giver at once. */
interface Owner {
  asker: number;
  giver: number;
}
/** As it lies in the store. News has no owner. */
interface Kept {
  value: unknown;
  owner?: Owner;
}

/** Each tab has its own: what is picked in one is not for the screens of another. */
const PREFIX = "handed:";
const read = (key: string) => tabStore.read(PREFIX + key) as Kept | undefined;
const drop = (key: string) => tabStore.remove(PREFIX + key);

/** false once the user has been told that the phone's storage is full: then nothing opens that would need it. */
function put(key: string, value: unknown, owner?: Owner): boolean {
  try {
    tabStore.write(PREFIX + key, { value, owner } satisfies Kept);
    return true;
  } catch {
    drop(key); // an older value would be taken for this one
    _err(cfgUiFeedback.errStorageTips);
    return false;
  }
}

/** For the screen that is opened next; what that does not take, or hands back, comes back to this one. */
export function handOver<Key extends keyof HandBacks>(key: Key, value: HandBacks[Key]): boolean {
  const here = stack.top();
  return put(key, value, here && { asker: here.id, giver: here.id });
}

/** For the screen that has opened this one, and for no other. */
export function handBack<Key extends keyof HandBacks>(key: Key, value: HandBacks[Key]): boolean {
  const here = stack.top();
  return put(key, value, here?.opener === undefined ? undefined : { asker: here.opener, giver: here.id });
}

/** Hands a value to the screen below: its show handler finds it under the key. */
export function nbWithP<Key extends keyof HandBacks>(key: Key, value: HandBacks[Key]) {
  if (handBack(key, value)) navigateBack();
}

/** For whichever screen shows it next. */
export const leaveWord = <Key extends keyof News>(key: Key, value: News[Key]) => void put(key, value);

/** However and whenever this screen is left, the one below finds it; also when that is on top by now. */
export function tellBelow<Key extends keyof News>(screen: Entry, key: Key, value: News[Key]) {
  leaveWord(key, value);
  if (stack.top() !== screen) stack.showAgain();
}

function isForHere({ owner }: Kept): boolean {
  const here = stack.top();
  return !owner || owner.asker === here?.id || owner.giver === here?.opener;
}

function find<Key extends keyof Handed>(key: Key): Handed[Key] | undefined {
  const kept = read(key);
  if (!kept || !isForHere(kept)) return undefined;
  return (kept.value as Handed[Key]) || undefined;
}

/** What was handed over, which is used once. */
export function takeBack<Key extends keyof Handed>(key: Key): Handed[Key] | undefined {
  const value = find(key);
  if (value !== undefined) drop(key);
  return value;
}

/** What was handed over, which stays for a reload. */
export const seeHandBack = <Key extends keyof HandBacks>(key: Key): HandBacks[Key] | undefined => find(key);

/** What this screen was opened with goes on to the one that it opens. false when there is nothing. */
export function passOn<Key extends keyof HandBacks>(key: Key): boolean {
  const value = takeBack(key);
  return value !== undefined && handOver(key, value);
}

/** Nobody needs it any more, whoever it was for. */
export const dropHandBack = (key: keyof HandBacks) => drop(key);

const keptKeys = () =>
  tabStore
    .keys()
    .filter((key) => key.startsWith(PREFIX))
    .map((key) => key.slice(PREFIX.length));

/**
 * At each change of the screen. What was handed over goes with the screen that asked for it. An answer that this one has
 * not taken was for a panel that a reload has closed: it goes when the next thing is asked for.
 */
export function dropUnclaimed() {
  const here = stack.top()?.id;
  const isWanted = ({ asker, giver }: Owner) =>
    stack.canReturnTo(asker) && (asker === here || stack.canReturnTo(giver));
  for (const key of keptKeys()) {
    const owner = read(key)?.owner;
    if (owner && !isWanted(owner)) drop(key);
  }
}

/** The user signs out: nothing of his stays for the next one. */
export const dropHandBacks = () => keptKeys().forEach(drop);
