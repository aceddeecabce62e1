import { moveCodes } from "../../contract/ledgers";
import { EMPTY_BATCH } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import type { StocktakeRow } from "../../contract/stocktake";
import type { BillRow, LineRow } from "../bills/bill";
import { batchesFor } from "../bills/goodsMoves";
import type { Change } from "../books/change";
import { moveSerials, serialsOf } from "../books/serials";
import { enterStock } from "../books/stock";
import type { Db } from "../db/database";
import { correctedSince, isLater } from "./reading";

/** What a row says about the shelf. */
export type Told = "nums" | "serials" | "nothing";

interface CountedRow {
  row: StocktakeRow;
  line: LineRow;
  /** When its book quantity was read; see `seenAt`. */
  seen: string;
  told: Told;
}

interface Counter {
  db: Db;
  change: Change;
  bill: BillRow;
}

/** Lines without batches leave the choice of it to the books. */
const isOfBatch = ({ batch, empty_batch }: StocktakeRow) => batch === EMPTY_BATCH || (!!batch && !Number(empty_batch));

function enter({ db, change, bill }: Counter, line: LineRow, amount: ReturnType<typeof exact>, nums1: string) {
  const { goods, attr, place, batch, product_time } = line;
  const entry = {
    ...{ goods, attr, warehouse: line.warehouse!, batch, product_time, time: bill.time, type: moveCodes.roomCheck },
    ...{ module: bill.kind, bill: bill.id, place: bill.place!, line: place },
  };
  if (amount.gte(0)) {
    if (!amount.eq(0) || Number(nums1)) enterStock(db, change, { ...entry, amount: amount.toFixed(), nums1 });
    return entry;
  }
  batchesFor(db, { ...line, base: amount.abs().toFixed() }).forEach((part, at) =>
    enterStock(db, change, { ...entry, ...part, amount: `-${part.amount}`, nums1: at ? "0" : nums1 }),
  );
  return entry;
}

/** What is missing goes, what is there beside comes; a code that any bill moved since it was read stays as it is. */
function enterSerials(counter: Counter, { line, seen }: CountedRow) {
  const { db, change, bill } = counter;
  const { goods, attr, warehouse } = line;
  const here = db.all<{ code: string }>(
    `SELECT code FROM book_serial WHERE goods = ? AND attr = ? AND warehouse = ? GROUP BY code HAVING sum(moved) > 0`,
    ...[goods, attr, warehouse],
  );
  const moves = db.all<{ code: string; id: number; place: number }>(
    `SELECT code, bill.id, bill.place FROM book_serial JOIN bill ON bill.id = bill WHERE goods = ? AND bill.id <> ?`,
    ...[goods, bill.id],
  );
  const moved = new Set(moves.filter((other) => isLater(seen, other)).map(({ code }) => code));
  const [book, shelf] = [new Set(here.map(({ code }) => code)), new Set(serialsOf(line.serial))];
  const missing = [...book].filter((code) => !shelf.has(code) && !moved.has(code));
  const found = [...shelf].filter((code) => !book.has(code) && !moved.has(code));
  for (const [codes, sign] of [
    [missing, -1],
    [found, 1],
  ] as const) {
    if (!codes.length) continue;
    const pieces = { ...line, serial: codes.join(",") };
    const { place: _, ...entry } = enter(counter, pieces, exact(codes.length * sign), "0");
    moveSerials(db, change, entry, codes, sign);
  }
}

/** What the shelf has beside the books, less what other counts have corrected of it meanwhile. */
function differenceOf({ db, bill }: Counter, { row, line, seen, told }: CountedRow) {
  if (told === "nothing") return exact(0);
  const { goods, attr, warehouse } = line;
  const spot = { goods, attr, warehouse, of: isOfBatch(row) ? line : undefined };
  return exact(row.pl_nums).minus(correctedSince(db, seen, spot, bill.id));
}

/** Brings the books to what was counted. What was bought and sold meanwhile stays as it is. */
export function bookCount(counter: Counter, rows: CountedRow[]) {
  for (const counted of rows) {
    const { row, line, told } = counted;
    if (told === "serials") enterSerials(counter, counted);
    if (Number(row.isSerial) === 1) continue;
    const present =
      row.nums1 === undefined || row.nums1 === ""
        ? undefined
        : counter.db.get<{ nums1: string }>(
            `SELECT decimal(ifnull(sum(nums1), 0)) AS nums1 FROM stock
             WHERE goods = ? AND attr = ? AND warehouse = ? AND (? = 0 OR batch = ? AND product_time = ?)`,
            ...[line.goods, line.attr, line.warehouse, isOfBatch(row) ? 1 : 0, line.batch, line.product_time],
          )!.nums1;
    const nums1 = present === undefined ? "0" : exact(line.nums1).minus(present).toFixed();
    enter(counter, line, differenceOf(counter, counted), nums1);
  }
}
