import type { Call } from "../calls/call";
import { idOf, jsonOf } from "../calls/fields";
import { demandGrant } from "../calls/rights";
import { enterOpeningStock, OPENING_STOCK, type OpeningEntry } from "../books/stock";
import { exact } from "../../contract/decimal";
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
type Entry = Required<OpeningEntry> & { value: string };

const placeOf = ({ warehouse, attr = "" }: Pick<OpeningEntry, "warehouse" | "attr">) => `${warehouse} ${attr}`;

/** Opening stock with what the goods editor does not know: batches, production dates and serial numbers. */
function entriesOf(db: Db, goods: number): Entry[] {
  const serials = db.all<{ code: string; line: number }>(
    "SELECT code, line FROM book_serial WHERE goods = ? AND module = ?",
    goods,
    OPENING_STOCK,
  );
  return db
    .all<Omit<Entry, "price" | "serials"> & { line: number }>(
      `SELECT warehouse, attr, amount AS nums, value, batch, product_time, line FROM book_stock
       WHERE goods = ? AND module = ? AND amount <> 0 ORDER BY line`,
      goods,
      OPENING_STOCK,
    )
    .map(({ line, ...entry }) => ({
      ...entry,
      price: exact(entry.value).div(entry.nums).toFixed(),
      serials: serials.flatMap((serial) => (serial.line === line ? [serial.code] : [])),
    }));
}

interface Opening {
  warehouse: number;
  attr: string;
  nums: string;
  price: string;
}

const sum = (entries: Entry[], name: "nums" | "value") =>
  entries.reduce((total, entry) => total.plus(exact(entry[name])), exact(0));

/** Quantity and average price of each warehouse and item. */
function summedUp(entries: Entry[]): Opening[] {
  const places = new Map<string, Entry[]>();
  for (const entry of entries) places.set(placeOf(entry), [...(places.get(placeOf(entry)) ?? []), entry]);
  return [...places.values()].map((here) => {
    const { warehouse, attr } = here[0]!;
    const nums = sum(here, "nums");
    return { warehouse, attr, nums: nums.toFixed(), price: sum(here, "value").div(nums).round(4).toFixed() };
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

const asPlain = (entry: Entry): Entry => ({ ...entry, attr: "" });

/**
 * A goods that loses its last item posts what all of them began with as its own. While nobody has typed another figure,
 * it takes on only what does not stay with a traded item.
 */
function takenOn(posted: Opening, ofItems: Entry[], own: Entry[]): Opening {
  const inPlace = ({ warehouse }: Entry) => warehouse === posted.warehouse;
  const [known] = summedUp(ofItems.filter(inPlace).map(asPlain));
  const isKnown = known
    ? posted.nums === known.nums && Math.abs(Number(posted.price) - Number(known.price)) < 0.001
    : posted.nums === "0";
  if (!isKnown) return posted;
  return summedUp(own.filter(inPlace))[0] ?? { ...posted, nums: "0" };
}

/**
 * What a goods began with: `replaced` belongs to what it is sold as now. The rest stays with items that are not offered,
 * those taken off before as well as traded ones that this save takes off.
 */
function partEntries(db: Db, goods: number, offered: ReadonlySet<string>, takenOff: readonly string[]) {
  const entries = entriesOf(db, goods);
  const traded = takenOff.length ? tradedItems(db, goods) : new Set<string>();
  const isReplaced = ({ attr }: Entry) => offered.has(attr) || (takenOff.includes(attr) && !traded.has(attr));
  return {
    replaced: entries.filter(isReplaced),
    staying: entries.filter((entry) => !isReplaced(entry)),
    ofTakenOff: entries.filter(({ attr }) => takenOff.includes(attr)),
  };
}

/** Only a place whose quantity was changed loses its batches and serial numbers. `takenOff` is what is no longer offered. */
export function saveOpening(call: Call, goods: number, takenOff: readonly string[]) {
  const { db, user } = call;
  const offered = new Set(offeredItems(db, goods));
  const { staying, ofTakenOff, ...parted } = partEntries(db, goods, offered, takenOff);
  const isPlainNow = offered.has("") && takenOff.length > 0;
  const replaced = isPlainNow ? parted.replaced.map(asPlain) : parted.replaced;
  const posted = readOpening(call, offered);
  const sent = isPlainNow ? posted.map((opening) => takenOn(opening, ofTakenOff, replaced)) : posted;
  const before = new Map(summedUp(replaced).map((opening) => [placeOf(opening), opening]));
  const wanted = new Map(sent.filter(({ nums }) => nums !== "0").map((opening) => [placeOf(opening), opening]));
  const isSame = (place: string, figure: "nums" | "price") =>
    before.get(place)?.[figure] === wanted.get(place)?.[figure];
  const changed = [...new Set([...before.keys(), ...wanted.keys()])].filter(
    (place) => !isSame(place, "nums") || !isSame(place, "price"),
  );
  if (!changed.length && !isPlainNow) return;
  for (const [place, { nums, price }] of wanted) {
    if (nums.startsWith("-") && !isSame(place, "nums")) throw new Refusal("期初库存格式有误");
    if (price.startsWith("-") && !isSame(place, "price")) throw new Refusal("期初成本价格式有误");
  }
  for (const place of changed) {
    demandGrant(db, user, "warehouse", (wanted.get(place) ?? before.get(place)!).warehouse);
  }
  const kept = replaced
    .filter((entry) => isSame(placeOf(entry), "nums"))
    .map((entry) => {
      const place = placeOf(entry);
      return isSame(place, "price") ? entry : { ...entry, price: wanted.get(place)!.price };
    });
  const entered = [...wanted].flatMap(([place, opening]) => (isSame(place, "nums") ? [] : [opening]));
  // The grants are checked above: what lies in other warehouses is entered again unchanged.
  enterOpeningStock(db, { ...user, isOwner: true }, goods, [...staying, ...kept, ...entered]);
}
