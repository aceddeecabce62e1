/*
 * Lists stock by item, warehouse, batch and day of making, with the days that each row will still
 * keep. The filters become SQL conditions that stockList applies, and each row that remains is
 * then given its names, amounts and dates. The days left are reckoned twice, by leftSql for
 * filtering and by expiryOf for showing, so a change to one must be matched in the other.
 */
import type { Expiring } from "../../contract/replies/stock";
import type { Call } from "../calls/call";
import { now } from "../calls/fields";
import { list, type Condition } from "../calls/lists";
import { expiryOf, shelfLifeOf } from "../goods/shelfLife";
import { itemName } from "../goods/store";
import { named } from "../records/names";
import { goodsFacts, goodsReader, stockWriter } from "./goodsFacts";
import { stockList, type Held } from "./query";

/** Days that are left; unknown where goods do not expire. A month later than the 31st is the month's last day. */
const leftSql = `julianday(date(stock.product_time, '+' || goods.quality_day || ' ' || goods.quality_type, 'floor'))
  - julianday(?)`;
/**
 * The order must match the five values bound in the query below.
 */
const spot = "(goods, attr, warehouse, batch, product_time)";

/**
 * Today fills the placeholder inside leftSql, so it comes before the values of `rest`. Made on
 * 2026-03-01 with 30 days to keep, goods last until 2026-03-31 and have 2 days left on 2026-03-29.
 */
function left(rest: string, ...values: (string | number)[]): Condition {
  return [`goods.quality_day > 0 AND ${leftSql} ${rest}`, now().slice(0, 10), ...values];
}

/**
 * Functions, so that today is read at each call and not once at start. With a tip of 5 days, 6
 * left is state 1, 5 down to 0 is state 2, and -1 is state 3.
 */
const states: Partial<Record<string, () => Condition>> = {
  1: () => left("> goods.quality_tips_day"),
  2: () => left("BETWEEN 0 AND goods.quality_tips_day"),
  3: () => left("< 0"),
};
/**
 * Without the CAST the bound would be text, and SQLite ranks every number below any text: `<=`
 * would let all rows through and `>=` none. A blank bound sets no condition.
 */
const bound = (text: string | undefined, sign: "<=" | ">="): Condition =>
  !!text?.trim() && left(`${sign} CAST(? AS REAL)`, text.trim());

/** Stock by the day it was made, with how long it will keep. */
export function expiringStock(call: Call) {
  const { db, fields } = call;
  const read = goodsReader(call);
  const { quantityOf, unitOf } = stockWriter(call);
  const { status = "", sup_day_start, sup_day_end } = fields;
  // An unknown status sets no condition; hasOwn keeps a word like "toString" from reaching an
  // inherited function.
  const wanted = stockList(call, {
    split: { attr: true, warehouse: true, batch: true, product_time: true },
    where: [
      ["stock.product_time <> ''"],
      Object.hasOwn(states, status) && states[status]!(),
      bound(sup_day_start, ">="),
      bound(sup_day_end, "<="),
    ],
    hidesZero: fields.disZero === "1",
  });
  return list(call, wanted, (held: Held): Expiring => {
    const stored = read(held.goods);
    const { attr, warehouse, amount } = held;
    const batch = held.batch ?? "";
    const made = held.product_time ?? "";
    // The row is a sum, so it borrows the lowest book_stock id of its spot. min() over no rows
    // gives null, which ends as an empty id.
    const first = db.get<{ id: number }>(
      `SELECT min(id) AS id FROM book_stock WHERE ${spot} = (?, ?, ?, ?, ?)`,
      held.goods,
      attr,
      warehouse,
      batch,
      made,
    );
    const { expire_time, sup_day, color } = expiryOf(made, shelfLifeOf(db, held.goods));
    const item = itemName(stored, attr);
    return {
      id: first?.id ?? "",
      goodsinfo: { ...goodsFacts(call, stored, attr), unitinfo: unitOf(stored, amount) },
      attr: item ? { name: item } : null,
      warehouseinfo: named(db, "warehouse", warehouse),
      batch,
      nums: quantityOf(stored, amount),
      product_time_str: made,
      expire_time_str: expire_time,
      sup_day,
      color,
    };
  });
}
