import Big from "big.js";
import type { Call } from "../calls/call";
import { idOf, jsonOf } from "../calls/fields";
import { joined } from "../calls/lists";
import { granted } from "../calls/grants";
import { enterOpeningStock, OPENING_STOCK, type OpeningEntry } from "../books/stock";
import { exact } from "../../contract/decimal";
import { sumOf } from "../../contract/spread";
import { fromUnits, toUnits } from "../db/amount";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import { offeredItems, tradedItems } from "./offered";
import { itemOf } from "./references";

interface Sent {
  warehouse: string | number;
  attr: string | number;
  nums: string | number;
  price: string | number;
}
type Entry = Required<Omit<OpeningEntry, "price">>;

interface Warehouse {
  id: number;
  name: string;
  is_stop: number;
}

/** Those whose opening stock the caller sees and sets. */
export function openingWarehouses({ db, user }: Call): Warehouse[] {
  const { where, values } = joined([granted(db, user, "warehouse", "id")]);
  return db.all<Warehouse>(`SELECT id, name, is_stop FROM warehouse ${where} ORDER BY id`, ...values);
}

/** Opening stock with what the goods editor does not know: batches, production dates and serial numbers. */
function entriesOf(db: Db, goods: number): Entry[] {
  const serials = db.all<{ code: string; line: number }>(
    "SELECT code, line FROM book_serial WHERE goods = ? AND module = ?",
    goods,
    OPENING_STOCK,
  );
  return db
    .all<Omit<Entry, "serials"> & { line: number }>(
      `SELECT warehouse, attr, amount AS nums, value, batch, product_time, line FROM book_stock
       WHERE goods = ? AND module = ? AND amount <> 0 ORDER BY line`,
      goods,
      OPENING_STOCK,
    )
    .map(({ line, ...entry }) => ({
      ...entry,
      serials: serials.flatMap((serial) => (serial.line === line ? [serial.code] : [])),
    }));
}

/** An item in a warehouse. */
interface Place {
  warehouse: number;
  attr: string;
}
interface Opening extends Place {
  nums: string;
  price: string;
}

const placeOf = ({ warehouse, attr }: Place) => `${warehouse} ${attr}`;

function byPlace<Lying extends Place>(all: readonly Lying[]): Map<string, Lying[]> {
  const places = new Map<string, Lying[]>();
  for (const one of all) {
    const here = places.get(placeOf(one));
    if (here) here.push(one);
    else places.set(placeOf(one), [one]);
  }
  return places;
}

const average = (money: Big, nums: Big) => (nums.eq(0) ? nums : money.div(nums));

/** Quantity and average price of each warehouse and item. */
function summedUp(entries: Entry[]): Opening[] {
  return [...byPlace(entries).values()].map((here) => {
    const { warehouse, attr } = here[0]!;
    const nums = sumOf(here.map((entry) => entry.nums));
    const value = sumOf(here.map((entry) => entry.value));
    return { warehouse, attr, nums: nums.toFixed(), price: average(value, nums).round(4).toFixed() };
  });
}

/** The same for all items together, as their editor adds them up once the goods has none any more. */
function summedAsPlain(entries: Entry[]): Opening[] {
  const items = summedUp(entries).map((item) => ({ ...item, attr: "" }));
  return [...byPlace(items).values()].map((here) => {
    const nums = sumOf(here.map((item) => item.nums));
    const money = sumOf(here.map((item) => exact(item.nums).times(item.price)));
    // Further places are cut from what is posted, too.
    const price = average(money, nums).round(4, Big.roundDown).toFixed();
    return { warehouse: here[0]!.warehouse, attr: "", nums: nums.toFixed(), price };
  });
}

export const openingOf = (db: Db, goods: number) => summedUp(entriesOf(db, goods));

function readOpening({ db, fields }: Call, offered: ReadonlySet<string>): Opening[] {
  const sent = jsonOf<Sent[]>(fields, "start_stock", []).map(({ warehouse, attr, nums, price }) => ({
    warehouse: idOf({ id: String(warehouse) }) ?? 0,
    attr: itemOf(String(attr ?? "")),
    nums: fromUnits(toUnits(nums ?? "")) ?? "0",
    price: fromUnits(toUnits(price ?? "")) ?? "0",
  }));
  const isKnown = ({ warehouse, attr }: Opening) =>
    offered.has(attr) && !!db.get("SELECT 1 FROM warehouse WHERE id = ?", warehouse);
  if (!sent.every(isKnown)) throw new Refusal("期初库存的仓库或单品不存在，请重新设置");
  if (new Set(sent.map(placeOf)).size < sent.length) throw new Refusal("期初库存的单品重复");
  return sent;
}

const atPlaces = (openings: Opening[]) => new Map(openings.map((opening) => [placeOf(opening), opening]));

/**
 * What lies in a place after a save. `shown` is what the editor told of it: a figure that comes back the same was not
 * typed. Only another quantity costs the entries their batches and serial numbers.
 */
function entriesAfter(entries: Entry[], shown: Opening | undefined, posted: Opening | undefined): OpeningEntry[] {
  const nums = posted?.nums ?? "0";
  const price = posted?.price ?? "0";
  const isSameNums = nums === (shown?.nums ?? "0");
  const isSamePrice = nums === "0" || price === shown?.price;
  if (!isSameNums && nums.startsWith("-")) throw new Refusal("期初库存格式有误");
  if (!isSamePrice && price.startsWith("-")) throw new Refusal("期初成本价格式有误");
  if (!isSameNums) {
    // Traded items keep their part of what was shown: to enter the whole again would double it.
    const lying = sumOf(entries.map((entry) => entry.nums));
    if (!lying.eq(shown?.nums ?? 0)) throw new Refusal("请先保存辅助属性的更改，再修改期初库存");
    return posted && nums !== "0" ? [posted] : [];
  }
  return isSamePrice ? entries : entries.map(({ value: _, ...entry }) => ({ ...entry, price }));
}

/**
 * Tells what a save replaces. Two things stay whatever is posted: what lies in warehouses that the caller was not
 * granted, and what this save takes off, but bills have traded.
 */
function replacedBy(call: Call, goods: number, offered: ReadonlySet<string>, takenOff: readonly string[]) {
  const warehouses = new Set(openingWarehouses(call).map(({ id }) => id));
  const traded = takenOff.length ? tradedItems(call.db, goods) : new Set<string>();
  const untraded = new Set(takenOff.filter((item) => !traded.has(item)));
  return ({ warehouse, attr }: Place) => warehouses.has(warehouse) && (offered.has(attr) || untraded.has(attr));
}

/** Enters what a goods began with as it was posted. `takenOff` is what this save no longer offers. */
export function saveOpening(call: Call, goods: number, takenOff: readonly string[]) {
  const { db } = call;
  const offered = new Set(offeredItems(db, goods));
  const isReplaced = replacedBy(call, goods, offered, takenOff);
  const before = entriesOf(db, goods);
  const staying = before.filter((entry) => !isReplaced(entry));
  let replaced = before.filter(isReplaced);
  let shown = summedUp(replaced);
  const hasLostItems = offered.has("") && takenOff.length > 0;
  if (hasLostItems) {
    // Its editor posts the sums of all its items, also of those whose entries stay.
    shown = summedAsPlain(before.filter(({ attr }) => takenOff.includes(attr)));
    replaced = replaced.map((entry) => ({ ...entry, attr: "" }));
  }

  const entriesAt = byPlace(replaced);
  const shownAt = atPlaces(shown);
  const postedAt = atPlaces(readOpening(call, offered).filter(isReplaced));
  const places = new Set([...entriesAt.keys(), ...postedAt.keys()]);
  const entered = [...places].flatMap((place) =>
    entriesAfter(entriesAt.get(place) ?? [], shownAt.get(place), postedAt.get(place)),
  );

  const known = new Set<OpeningEntry>(before);
  const isUntouched = entered.length === replaced.length && entered.every((entry) => known.has(entry));
  if (!isUntouched) enterOpeningStock(db, goods, [...staying, ...entered]);
}
