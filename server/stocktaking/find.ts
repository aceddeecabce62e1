/*
 * Turns what a user picks or scans into lines of a count for one warehouse. Each entry point first
 * settles the warehouse and the right to count there, then has `lineMaker` fill the lines with
 * what the books say. `findBarcode` and `unitAt` serve both the single scan and the quick count,
 * which differ in failure: a single scan is refused, while a quick count collects the codes it
 * cannot use and goes on.
 */
import type { CountedCode } from "../../contract/replies/counts";
import { counted, type StocktakeLine } from "../../contract/stocktake";
import { add } from "../../contract/decimal";
import type { Call } from "../calls/call";
import { idOf, jsonOf, textOf } from "../calls/fields";
import { list, type Condition } from "../calls/lists";
import type { Db } from "../db/database";
import { itemOf } from "../goods/references";
import { SEVERAL_HAVE_IT } from "../goods/serials";
import { Refusal } from "../refusal";
import { stockList, type Held } from "../stock/query";
import { demandWarehouse, lineMaker } from "./lines";

function warehouseOf(call: Call): number {
  const warehouse = idOf(call.fields, "warehouse");
  if (!warehouse) throw new Refusal("请先选择盘点仓库");
  demandWarehouse(call, warehouse);
  return warehouse;
}

/** Goods to be counted, each item in a row of its own. */
export function countableGoods(call: Call) {
  const warehouse = warehouseOf(call);
  const goods = idOf(call.fields, "goodsId");
  const attr = itemOf(call.fields.attr);
  const isStopped = call.fields.productstate === "1";
  const where: Condition[] = [
    goods !== null && ["goods.id = ?", goods],
    attr && ["item.item = ?", attr],
    isStopped && ["productstate = 1"],
  ];
  const make = lineMaker(call);
  // Goods asked for by their id are found even when they are stopped; a general list has them only
  // on request.
  const hasStopped = isStopped || goods !== null;
  const wanted = stockList(call, { split: { attr: true }, where, hasAbsent: true, hasStopped, hasFormer: !!attr });
  return list(call, wanted, (held: Held) => make({ goods: held.goods, attr: held.attr ?? "", warehouse }));
}

interface Match {
  goods: number;
  slot: number;
  item: string | null;
}

/** What a barcode stands for: a goods or item in one of its units. */
function findBarcode(db: Db, code: string): Match | undefined {
  // Two rows are enough to tell that a code is ambiguous, hence the limit. `only` is of use when
  // the goods offer a single item.
  const matches = db.all<Match & { items: number; only: string | null }>(
    `SELECT barcode.goods, slot, nullif(barcode.item, '') AS item,
       (SELECT count(*) FROM offered_item WHERE goods = barcode.goods) AS items,
       (SELECT min(item) FROM offered_item WHERE goods = barcode.goods) AS only
     FROM barcode WHERE code = ? ORDER BY slot LIMIT 2`,
    code,
  );
  const [match] = matches;
  if (!match) return undefined;
  // A code without an item is accepted if at most one is offered: with one, that item is taken;
  // with none, `item` stays null and callers pass an empty `attr`; with two, nobody could say
  // which was scanned.
  if (matches.length > 1 || (!match.item && match.items > 1)) throw new Refusal("该条码对应多个商品，请从选择商品进入");
  return { ...match, item: match.item ?? match.only };
}

/** Where in the line's units the scanned one stands. */
const unitAt = (db: Db, { goods, slot }: Match, line: StocktakeLine) => {
  const unit = db.get<{ unit: number }>("SELECT unit FROM goods_unit WHERE goods = ? AND slot = ?", goods, slot)?.unit;
  // Slot 0 is the base unit and is found by its flag, the others by the id of their unit.
  const at = line.multi_unit_info.findIndex(({ id, isBase }) => (slot ? Number(id) === unit : isBase));
  // Goods counted in one unit have an empty list, where the search gives -1; they get 0.
  return Math.max(at, 0);
};

export function countableByCode(call: Call): CountedCode {
  const { db } = call;
  const warehouse = warehouseOf(call);
  const code = textOf(call.fields, "code").trim();
  const make = lineMaker(call);
  const match = code ? findBarcode(db, code) : undefined;
  if (match) {
    const line = make({ goods: match.goods, attr: match.item ?? "", warehouse });
    // Counted as a number alone they would not be booked.
    const toEdit = Number(line.isBatch || line.isSerial ? 1 : 0);
    return { data: line, by: "code", mIndex: unitAt(db, match, line), toEdit };
  }
  // One number has several entries once its piece has been bought and sold, so `DISTINCT` reduces
  // them to one goods and item. A second row means that different goods or items share the number.
  const serials = db.all<{ goods: number; attr: string }>(
    "SELECT DISTINCT goods, attr FROM book_serial WHERE code = ? LIMIT 2",
    code,
  );
  const [serial] = serials;
  if (!serial) throw new Refusal("未找到该条码对应的商品");
  if (serials.length > 1) throw new Refusal(SEVERAL_HAVE_IT);
  return { data: make({ ...serial, warehouse }), by: "serial", mIndex: 0, toEdit: 0 };
}

interface Scanned {
  code: string;
  nums: string | number;
}

/** The lines of a quick count, ready to be stored; codes that say nothing stay behind. */
export function matchCodes(call: Call) {
  const { db } = call;
  const warehouse = warehouseOf(call);
  const make = lineMaker(call);
  const lines = new Map<string, StocktakeLine>();
  const missing: { row: number; code: string }[] = [];
  jsonOf<Scanned[]>(call.fields, "list", []).forEach(({ code, nums }, at) => {
    let match: Match | undefined;
    try {
      match = findBarcode(db, String(code).trim());
    } catch (error) {
      // An ambiguous code is refused by `findBarcode`; here it joins the missing ones instead of
      // ending the whole count. Other errors still do.
      if (!(error instanceof Refusal)) throw error;
    }
    const known = match && make({ goods: match.goods, attr: match.item ?? "", warehouse });
    if (!match || !known || known.isBatch || known.isSerial) {
      missing.push({ row: at + 1, code });
      return;
    }
    // A new line comes with the book quantity as its count, so it is set to 0 before the scans are
    // added up.
    const before = lines.get(known.mid) ?? {
      ...known,
      checked: "true",
      sjNums: 0,
      multi_unit_info: known.multi_unit_info.map((unit) => ({ ...unit, sjNums: 0 })),
    };
    const unit = unitAt(db, match, known);
    // Scans of the same goods and item meet in one line, each in its own unit: 2 boxes and later 3
    // pieces give 2 at the box and 3 at the piece.
    const multi_unit_info = before.multi_unit_info.map((of, index) =>
      index === unit ? { ...of, sjNums: add(of.sjNums, nums) } : of,
    );
    lines.set(known.mid, counted({ ...before, sjNums: add(before.sjNums, nums), multi_unit_info } as StocktakeLine));
  });
  // Rows are numbered from 1, and both lists of missing codes run in the same order.
  return {
    notMatchIndexArr: missing.map(({ row }) => row),
    notMatchCodeArr: missing.map(({ code }) => code),
    list: [...lines.values()],
  };
}
