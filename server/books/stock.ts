import { exact } from "../../contract/decimal";
import { moveCodes } from "../../contract/ledgers";
import { now } from "../calls/fields";
import { fromUnits, toUnits } from "../db/amount";
import type { Db, Row } from "../db/database";
import { Change } from "./change";
import { costAtEnd, toCoins } from "./cost";
import { moveSerials } from "./serials";

interface StockRow {
  goods: number;
  attr: string;
  warehouse: number;
  batch: string;
  product_time: string;
  /** In base units; negative goes out. */
  amount: string;
  nums1?: string;
  /** What came in at its own price; without one it takes the cost of its time. */
  value?: string | null;
  /** The sale whose cost comes back. */
  returned?: number | null;
  total?: string;
  tax?: string;
  gift?: 0 | 1;
  other_cost?: string;
  /** Share of what the bill's head adds to its lines. */
  added?: string;
  time: string;
  type: number;
  module: string;
  bill?: number | null;
  /** Of its bill in the order of the books; what was there before the first bill stands at 0. */
  place: number;
  /** Its row on the bill, from 0. */
  line?: number;
}

export function enterStock(db: Db, change: Change, row: StockRow) {
  const amount = toUnits(row.amount) ?? 0;
  const cost = costAtEnd(db, { ...row, amount, value: toUnits(row.value ?? null) }, toCoins(change.settings));
  db.insert("book_stock", { total: 0, ...row, cost: fromUnits(cost ?? 0) } as Row);
  change.touchStock(row, amount);
  if (cost === undefined) change.touchCost(row);
}

/** Takes back what a bill has moved. */
export function takeBackStock(db: Db, change: Change, module: string, bill: number) {
  const rows = db.all<StockRow>("SELECT * FROM book_stock WHERE bill = ? AND module = ?", bill, module);
  db.run("DELETE FROM book_stock WHERE bill = ? AND module = ?", bill, module);
  for (const row of rows) {
    change.touchStock(row, -(toUnits(row.amount) ?? 0));
    change.touchCost(row);
  }
}

export interface OpeningEntry {
  warehouse: number;
  /** Item, "" for a goods without items. */
  attr?: string;
  /** In base units. */
  nums: string | number;
  /** Of one piece. */
  price?: string | number;
  /** Of all its pieces, in place of a price: what is entered again would lose by one. */
  value?: string;
  batch?: string;
  product_time?: string;
  serials?: string[];
}

export const OPENING_STOCK = "startStock";

/** What was there before the first bill. Replaces what was entered before; a later sale must still find its goods. */
export function enterOpeningStock(db: Db, goods: number, rows: OpeningEntry[], since = now()) {
  const change = new Change(db);
  const former = db.all<StockRow & { id: number }>(
    "SELECT * FROM book_stock WHERE goods = ? AND module = ?",
    goods,
    OPENING_STOCK,
  );
  for (const row of former) {
    db.run("DELETE FROM book_stock WHERE id = ?", row.id);
    change.touchStock(row, -(toUnits(row.amount) ?? 0));
    change.touchCost(row);
  }
  db.run("DELETE FROM book_serial WHERE goods = ? AND module = ?", goods, OPENING_STOCK);
  const time = former[0]?.time ?? since;
  rows.forEach((row, line) => {
    const { warehouse, attr = "", nums, batch = "", product_time = "", serials = [] } = row;
    if (!toUnits(nums)) return;
    const entry = {
      goods,
      attr,
      warehouse,
      batch,
      product_time,
      time,
      type: moveCodes.openingStock,
      module: OPENING_STOCK,
      line,
    };
    const value = row.value ?? exact(nums).times(exact(row.price)).toFixed();
    enterStock(db, change, { ...entry, amount: String(nums), value, place: 0 });
    moveSerials(db, change, { ...entry, bill: null }, serials, 1);
  });
  change.judge();
}
