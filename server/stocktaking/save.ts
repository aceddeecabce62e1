/*
 * Turns a posted count into an approved bill and hands its lines on to be booked. The rows in tab
 * carry the figures, while the three cached lists tell which of them were really counted and at
 * which moment they were read. Both answers are worked out before the bill is written. From then
 * on row, stored line, mark and answer belong together by their index in tab, so that order must
 * be kept throughout.
 */
import { EMPTY_BATCH, type TabRow } from "../../contract/bills";
import { isCounted, type StocktakeLine, type StocktakeRow } from "../../contract/stocktake";
import { Change, goodsTitle } from "../books/change";
import type { Answer, Call } from "../calls/call";
import { idOf, jsonOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { fromUnits, toUnits } from "../db/amount";
import { isBrokenLink, type Db } from "../db/database";
import { Refusal } from "../refusal";
import { nextPlace } from "../books/places";
import { linesOf, type BillRow } from "../bills/bill";
import { readCommon } from "../bills/head";
import { titleOf } from "../bills/kinds";
import { findLineGoods, shortTitle } from "../bills/lines";
import { writeHead } from "../bills/save";
import { bookCount, type Told } from "./book";
import { demandWarehouse, lineMaker } from "./lines";
import { markNow } from "./reading";

type Mid = string | number;
interface CountedBatch {
  batch: string;
  product_time_str?: string;
  sjNums?: string | number;
  seen?: string;
}
interface Caches {
  goods_cfg: { checkedList?: StocktakeLine[] };
  batch_cfg: { mid: Mid; checkedList?: CountedBatch[] }[];
  sn_cfg: { mid: Mid; seen?: string }[];
}
const readCaches = (texts: Partial<Record<string, string>>): Caches => ({
  goods_cfg: jsonOf(texts, "goods_cfg", {}),
  batch_cfg: jsonOf<Caches["batch_cfg"]>(texts, "batch_cfg", []),
  sn_cfg: jsonOf<Caches["sn_cfg"]>(texts, "sn_cfg", []),
});

/**
 * The same line must give the same key whether mid comes as 7 or "7". A line without batch and
 * date is ["7","",""], so a batch that has neither shares the key of its line.
 */
const keyOf = (mid: Mid, batch = "", date = "") => JSON.stringify([String(mid), batch, date]);

/** When the figures of a row were read: batches and serial numbers are looked up later than their line. */
function readingOf({ goods_cfg, batch_cfg, sn_cfg }: Caches, now: string) {
  const moments = new Map<string, string | undefined>();
  for (const { mid, seen } of goods_cfg.checkedList ?? []) moments.set(keyOf(mid), seen);
  // A serial list with a mark of its own replaces that of its line; without one the mark of the
  // line holds.
  for (const { mid, seen } of sn_cfg) if (seen) moments.set(keyOf(mid), seen);
  for (const { mid, checkedList = [] } of batch_cfg) {
    for (const { batch, product_time_str, seen } of checkedList) {
      const key = keyOf(mid, batch, product_time_str);
      // The first entry wins, and a batch that shares the key of its line does not overwrite the
      // mark of that line.
      if (!moments.has(key)) moments.set(key, seen);
    }
  }
  // An empty mark counts as none, and a batch that no list names gets the present moment, not the
  // mark of its line.
  return ({ mid, batch, product_time_str }: StocktakeRow) => moments.get(keyOf(mid, batch, product_time_str)) || now;
}

/** What lies there without an item, since the goods got some, is counted as it lies. */
const findCounted = (db: Db, rowIndex: number, row: StocktakeRow) =>
  findLineGoods(
    db,
    rowIndex,
    row as unknown as TabRow,
    (goods) => !!db.get("SELECT 1 FROM goods_item WHERE goods = ? AND item = ''", goods),
  );

/** How the screen names the line of a row: one that is counted by batches has several rows. */
function lineCaller(db: Db, { goods_cfg }: Caches, tab: StocktakeRow[]) {
  const mids = [...new Set([...(goods_cfg.checkedList ?? []), ...tab].map(({ mid }) => String(mid)))];
  return (line: number) => {
    const row = tab[line]!;
    const { goods, attr } = findCounted(db, line, row);
    return `[ ${goodsTitle(db, goods, attr)} ]第${mids.indexOf(String(row.mid)) + 1}行`;
  };
}

/** An emptied field, and a list of serial numbers that nobody opened, say nothing about the shelf. */
function toldBy({ goods_cfg, batch_cfg, sn_cfg }: Caches) {
  // An entry is enough: an opened list with no number left in it tells that none is there.
  const listed = new Set(sn_cfg.map(({ mid }) => String(mid)));
  const lines = (goods_cfg.checkedList ?? []).map(({ mid, sjNums }) => ({ key: keyOf(mid), sjNums }));
  // A batch may stand there once for each unit.
  const batches = batch_cfg.flatMap(({ mid, checkedList = [] }) =>
    checkedList.map(({ batch, product_time_str, sjNums }) => ({ key: keyOf(mid, batch, product_time_str), sjNums })),
  );
  const known = new Set([...lines, ...batches].map(({ key }) => key));
  // One filled unit is enough for a batch to count as counted, though its other units are empty.
  const filled = new Set([...lines, ...batches].flatMap(({ key, sjNums }) => (isCounted(sjNums) ? [key] : [])));
  return ({ mid, isSerial, batch, product_time_str }: StocktakeRow): Told => {
    if (Number(isSerial) === 1) return listed.has(String(mid)) ? "serials" : "nothing";
    const key = keyOf(mid, batch, product_time_str);
    // A row that no list knows is taken at its own figure; only a known key without any figure is
    // left out.
    return known.has(key) && !filled.has(key) ? "nothing" : "nums";
  };
}

const amount = (value: unknown) => fromUnits(toUnits(value as string | number)) ?? "0";

/**
 * The place is the index in tab, as saveCount pairs lines and rows by it. What was told is stored
 * with the line, so the bill itself keeps whether the line was counted.
 */
function writeLines({ db }: Call, bill: number, warehouse: number, rows: StocktakeRow[], told: Told[]) {
  const readNow = lineMaker({ db });
  rows.forEach((row, at) => {
    const { goods, attr, unit } = findCounted(db, at, row);
    // Nobody has listed these pieces: the count shows as many as the books.
    const isUnlisted = Number(row.isSerial) === 1 && told[at] === "nothing";
    const nums = amount(isUnlisted ? readNow({ goods, attr, warehouse }).zmNums : row.nums);
    db.insert("bill_line", {
      bill,
      place: at,
      goods,
      attr,
      unit,
      warehouse,
      nums,
      base: nums,
      nums1: amount(row.nums1 ?? ""),
      batch: row.batch === EMPTY_BATCH ? "" : String(row.batch ?? ""),
      empty_batch: row.batch === EMPTY_BATCH ? 1 : 0,
      product_time: String(row.product_time_str ?? ""),
      serial: String(row.serial ?? ""),
      data: String(row.data ?? "").slice(0, 600),
      posted: JSON.stringify({ told: told[at] }),
    });
  });
}

/** Saves a count and brings the books to it, whole or not at all. */
export function saveCount(call: Call): Answer {
  const { db, fields } = call;
  if (idOf(fields)) throw new Refusal("单据已保存，请重新打开");
  const tab = jsonOf<StocktakeRow[]>(fields, "tab", []);
  if (!tab.length) throw new Refusal("请选择商品");
  const warehouse = idOf(fields, "warehouse");
  if (!warehouse) throw new Refusal("请先选择盘点仓库");
  demandWarehouse(call, warehouse);
  const caches = readCaches(fields);
  const told = tab.map(toldBy(caches));
  // The mark is taken before the bill is written, so it cannot cover this count itself.
  const seenOf = readingOf(caches, markNow(db));
  const head = { ...readCommon(call, "roomCheck"), warehouse, place: nextPlace(db), posted: JSON.stringify(caches) };
  const change = new Change(db, lineCaller(db, caches, tab));
  try {
    const id = writeHead(call, undefined, head);
    writeLines(call, id, warehouse, tab, told);
    const lines = linesOf(db, id);
    db.update("bill", id, { approved: 1, shorttitle: shortTitle(db, lines) });
    const bill = db.get<BillRow>("SELECT * FROM bill WHERE id = ?", id)!;
    const rows = tab.map((row, at) => ({ row, line: lines[at]!, seen: seenOf(row), told: told[at]! }));
    bookCount({ db, change, bill }, rows);
    // Comes after the last row and within the try, so that a broken link met here is refused like
    // one met while writing.
    change.judge();
  } catch (error) {
    throw isBrokenLink(error) ? new Refusal("所选资料不存在，请重新选择") : error;
  }
  writeLog(call, `新增${titleOf("roomCheck")}【${head.number}】`);
  return { info: "保存成功" };
}
