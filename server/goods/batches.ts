/*
 * Lists the stock of one goods by batch, or by production date alone. The call's fields give the
 * goods, item, warehouse, order and page; SQL groups and sorts the rows, and then one page of them
 * is cut out and given its expiry. A stock count gets a wider list than other calls: batches from
 * other warehouses and empty ones too.
 */
import type { StockedBatch } from "../../contract/replies/counts";
import { EMPTY_BATCH } from "../../contract/bills";
import { isOn } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { joined, type Condition } from "../calls/lists";
import { readSettings } from "../company";
import { quantityOf, stockAsked } from "./rows";
import { itemOf } from "./references";
import { expiryOf, shelfLifeOf } from "./shelfLife";

/**
 * The amounts are decimals as text, ready for `quantityOf`.
 */
interface Batch {
  batch: string;
  product_time: string;
  nums: string;
  nums1: string;
}

/**
 * Column names cannot be bound as values, so just these names reach the SQL. `nums` sorts by the
 * number `amount`, since as text "10" would come before "9".
 */
const orders: Partial<Record<string, string>> = { batch: "batch", nums: "amount", product_time: "product_time" };

/** The stock of one goods by its batches, the oldest first. A goods has few of them, so they are paged here. */
export function batches(
  call: Call,
  by: "batch, product_time" | "product_time",
  more: Condition[] = [],
): { info: StockedBatch[]; count: number } {
  const { db, fields } = call;
  const goods = idOf(fields, "goods");
  const attr = itemOf(fields.attr);
  const { warehouse, seen } = stockAsked(call);
  // A count may find here what the books have elsewhere, or nowhere.
  const isCount = fields.module === "roomCheck" || fields.isPd === "1";
  const { where, values } = joined([
    ["goods = ?", goods],
    attr && ["attr = ?", attr],
    !isCount && warehouse !== null && ["warehouse = ?", warehouse],
    seen,
    ...more,
  ]);
  const column = Object.hasOwn(orders, fields.sortField ?? "") && orders[fields.sortField ?? ""];
  // Ends in a comma because the standing order follows it: "batch desc, isHere DESC, …".
  const wish = column && ["asc", "desc"].includes(fields.sortType ?? "") ? `${column} ${fields.sortType},` : "";
  const settings = readSettings(db);
  const hidesEmpty = isOn(settings.not_zero_batch) && !isCount;
  // `isHere` is 1 in the asked warehouse and 0 elsewhere; without a warehouse `ifnull` makes it 1
  // throughout. In a count of warehouse 2, a batch with 5 in warehouse 1 and 3 in 2 shows 3, and
  // one that lies just in 1 shows 0, behind the others. The warehouse is bound first, as its
  // placeholder stands before those of `where`.
  const rows = db.all<Batch>(
    `SELECT batch, product_time, decimal(amount) AS nums, decimal(nums1) AS nums1 FROM (
       SELECT batch, product_time, sum(amount * isHere) AS amount, sum(nums1 * isHere) AS nums1, max(isHere) AS isHere
       FROM (SELECT *, warehouse = ifnull(?, warehouse) AS isHere FROM stock ${where}) GROUP BY ${by}
     ) ${hidesEmpty ? "WHERE amount <> 0" : ""} ORDER BY ${wish} isHere DESC, product_time, batch`,
    warehouse,
    ...values,
  );
  const life = shelfLifeOf(db, goods);
  // A missing or zero limit gives 30 rows, so page 2 starts at row 30.
  const size = Number(fields.limit) || 30;
  const start = ((Number(fields.page) || 1) - 1) * size;
  // Grouped by date, a row may cover several batches, so it names none.
  const info = rows.slice(start, start + size).map(({ batch, product_time, nums, nums1 }) => ({
    ...(by !== "product_time" && { batch: batch || EMPTY_BATCH }),
    nums: quantityOf(settings, nums),
    nums1: quantityOf(settings, nums1),
    product_time_str: product_time,
    quality_day: life.quality_day,
    ...expiryOf(product_time, life),
  }));
  // Counts the rows before the page was cut.
  return { info, count: rows.length };
}
