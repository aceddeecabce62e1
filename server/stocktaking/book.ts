import { EMPTY_BATCH } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import type { StocktakeRow } from "../../contract/stocktake";
import type { LineRow } from "../bills/bill";
import { enterParts, lostFrom, type Counter } from "./entries";
import { correctedSince } from "./reading";
import { enterSerials } from "./serials";

/** What a row says about the shelf. */
export type Told = "nums" | "serials" | "nothing";

interface CountedRow {
  row: StocktakeRow;
  line: LineRow;
  /** When its book quantity was read; see `seenAt`. */
  seen: string;
  told: Told;
}

/** Lines without batches leave the choice of it to the books. */
const isOfBatch = ({ batch, empty_batch }: StocktakeRow) => batch === EMPTY_BATCH || (!!batch && !Number(empty_batch));

/** What the shelf has beside the books, less what other counts have corrected of it meanwhile. */
function differenceOf({ db, bill }: Counter, { row, line, seen, told }: CountedRow) {
  if (told === "nothing") return exact(0);
  const { goods, attr, warehouse } = line;
  const spot = { goods, attr, warehouse, of: isOfBatch(row) ? line : undefined };
  return exact(row.pl_nums).minus(correctedSince(db, seen, spot, bill.id));
}

/** How much more there is of the second quantity; one that was not posted stays as it is. */
function secondDifference({ db }: Counter, { row, line }: CountedRow) {
  if (row.nums1 === undefined || row.nums1 === "") return "0";
  const { present } = db.get<{ present: string }>(
    `SELECT decimal(ifnull(sum(nums1), 0)) AS present FROM stock
     WHERE goods = ? AND attr = ? AND warehouse = ? AND (? = 0 OR batch = ? AND product_time = ?)`,
    line.goods,
    line.attr,
    line.warehouse,
    isOfBatch(row) ? 1 : 0,
    line.batch,
    line.product_time,
  )!;
  return exact(line.nums1).minus(present).toFixed();
}

function enterQuantity(counter: Counter, counted: CountedRow) {
  const { line } = counted;
  const { batch, product_time } = line;
  const difference = differenceOf(counter, counted);
  const nums1 = secondDifference(counter, counted);
  if (difference.eq(0) && !Number(nums1)) return;
  const parts = difference.lt(0)
    ? lostFrom(counter, line, difference.abs())
    : [{ batch, product_time, amount: difference.toFixed() }];
  enterParts(counter, line, parts, nums1);
}

/** Brings the books to what was counted. What was bought and sold meanwhile stays as it is. */
export function bookCount(counter: Counter, rows: CountedRow[]) {
  for (const counted of rows) {
    if (counted.told === "serials") enterSerials(counter, counted.line, counted.seen);
    else if (Number(counted.row.isSerial) !== 1) enterQuantity(counter, counted);
  }
}
