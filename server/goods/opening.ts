import type { Call } from "../calls/call";
import { idOf, jsonOf } from "../calls/fields";
import { demandGrant } from "../calls/rights";
import { enterOpeningStock, OPENING_STOCK, type OpeningEntry } from "../books/stock";
import { exact } from "../../contract/decimal";
import { fromUnits, toUnits } from "../db/amount";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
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

/** Quantity and average price of each warehouse and item. */
export function openingOf(db: Db, goods: number): Opening[] {
  const places = new Map<string, Entry[]>();
  for (const entry of entriesOf(db, goods)) {
    places.set(placeOf(entry), [...(places.get(placeOf(entry)) ?? []), entry]);
  }
  return [...places.values()].map((entries) => {
    const sum = (name: "nums" | "value") => entries.reduce((total, entry) => total.plus(exact(entry[name])), exact(0));
    const { warehouse, attr } = entries[0]!;
    const price = sum("value").div(sum("nums")).round(4).toFixed();
    return { warehouse, attr, nums: sum("nums").toFixed(), price };
  });
}

/** Only a place whose quantity was changed loses its batches and serial numbers. */
export function saveOpening(call: Call, goods: number) {
  const { db, user, fields } = call;
  const sent = jsonOf<Sent[]>(fields, "start_stock", []).map(({ warehouse, attr, nums, price }) => ({
    warehouse: idOf({ id: String(warehouse) }) ?? 0,
    attr: itemOf(String(attr ?? "")),
    nums: fromUnits(toUnits(nums ?? "")) ?? "0",
    price: fromUnits(toUnits(price ?? "")) ?? "0",
  }));
  const known = new Set(
    db.all<{ item: string }>("SELECT item FROM goods_item WHERE goods = ?", goods).map((row) => row.item),
  );
  const isKnown = ({ warehouse, attr }: (typeof sent)[number]) =>
    (known.size ? known.has(attr) : !attr) && !!db.get("SELECT 1 FROM warehouse WHERE id = ?", warehouse);
  if (!sent.every(isKnown)) throw new Refusal("期初库存的仓库或单品不存在，请重新设置");
  if (new Set(sent.map(placeOf)).size < sent.length) throw new Refusal("期初库存的单品重复");
  const before = new Map(openingOf(db, goods).map((opening) => [placeOf(opening), opening]));
  const wanted = new Map(sent.filter(({ nums }) => nums !== "0").map((opening) => [placeOf(opening), opening]));
  const isSame = (place: string, figure: "nums" | "price") =>
    before.get(place)?.[figure] === wanted.get(place)?.[figure];
  const changed = [...new Set([...before.keys(), ...wanted.keys()])].filter(
    (place) => !isSame(place, "nums") || !isSame(place, "price"),
  );
  if (!changed.length) return;
  for (const [place, { nums, price }] of wanted) {
    if (nums.startsWith("-") && !isSame(place, "nums")) throw new Refusal("期初库存格式有误");
    if (price.startsWith("-") && !isSame(place, "price")) throw new Refusal("期初成本价格式有误");
  }
  for (const place of changed) {
    demandGrant(db, user, "warehouse", (wanted.get(place) ?? before.get(place)!).warehouse);
  }
  const kept = entriesOf(db, goods)
    .filter((entry) => isSame(placeOf(entry), "nums"))
    .map((entry) => {
      const place = placeOf(entry);
      return isSame(place, "price") ? entry : { ...entry, price: wanted.get(place)!.price };
    });
  const entered = [...wanted].flatMap(([place, opening]) => (isSame(place, "nums") ? [] : [opening]));
  // The grants are checked above: what lies in other warehouses is entered again unchanged.
  enterOpeningStock(db, { ...user, isOwner: true }, goods, [...kept, ...entered]);
}

/** Pieces of an item that is gone, or of none once there are items, could never be sold again. */
export function refuseLostStock(db: Db, goods: number) {
  const lost = db.get<{ attr: string }>(
    `SELECT attr FROM stock WHERE goods = ? AND NOT EXISTS (SELECT 1 FROM goods_item WHERE goods = stock.goods AND item = attr)
       AND (attr <> '' OR EXISTS (SELECT 1 FROM goods_item WHERE goods = stock.goods))
     GROUP BY attr, warehouse HAVING sum(amount) > 0 LIMIT 1`,
    goods,
  );
  if (!lost) return;
  const names = lost.attr
    .split("_")
    .map((value) => db.get<{ name: string }>("SELECT name FROM attr WHERE id = ?", Number(value))?.name ?? value);
  throw new Refusal(lost.attr ? `单品【${names.join("|")}】还有库存，不能去掉` : "商品还有库存，不能设置辅助属性");
}
