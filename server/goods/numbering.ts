import type { Answer, Call } from "../calls/call";
import { writeLog } from "../calls/log";
import type { Db } from "../db/database";
import { rememberRecord } from "../records/search";
import { Refusal } from "../refusal";
import { goodsKind } from "./save";

/** Of the barcodes that the goods editor makes of `takeCode`. */
export const CODE_LENGTH = 8;

const isUsed = (db: Db, code: string) => !!db.get("SELECT 1 FROM barcode WHERE code = ?", code);

/** A number to make barcodes of. It is nobody else's: stored goods make theirs of their ids, and no goods gets this one. */
export function takeCode(db: Db, length = CODE_LENGTH): string {
  const taken = db.get<{ seq: number }>("UPDATE sqlite_sequence SET seq = seq + 1 WHERE name = 'goods' RETURNING seq");
  if (!taken) db.run("INSERT INTO sqlite_sequence (name, seq) VALUES ('goods', 1)");
  const code = String(taken?.seq ?? 1);
  return isUsed(db, code.padStart(length, "0")) ? takeCode(db, length) : code;
}

const titles = { number: "编号", code: "条码" };

/** For so long nobody else is answered. */
const PIECE = 30;

/** Works through a long list in transactions that keep nobody waiting. */
async function inPieces<Item>(db: Db, items: readonly Item[], work: (item: Item) => void) {
  for (let at = 0; at < items.length;) {
    const until = performance.now() + PIECE;
    db.transaction(() => {
      do work(items[at++]!);
      while (at < items.length && performance.now() < until);
    });
    await new Promise(setImmediate);
  }
}

let isNumbering = false;

/**
 * Gives every goods a code or barcode of that length; what is there can be kept. Whether the length is enough for all
 * is known before the first is changed.
 */
export async function numberAll(call: Call, column: "number" | "code"): Promise<Answer> {
  const { db, fields } = call;
  const length = Number(fields.len);
  if (!Number.isInteger(length) || length < 1 || length > 20) throw new Refusal(`${titles[column]}位数不正确`);
  if (isNumbering) throw new Refusal("正在批量设置，请稍候");
  const isKept = fields.isKeep === "1";
  // Goods whose items have barcodes of their own need none.
  const goods = db.all<{ id: number }>(
    `SELECT id FROM goods WHERE ${column === "code" ? "def_code = 0" : "1"} ${isKept ? `AND ${column} = ''` : ""} ORDER BY id`,
  );
  const highest = db.get<{ seq: number }>("SELECT seq FROM sqlite_sequence WHERE name = 'goods'")?.seq ?? 0;
  const most = column === "code" ? highest : goods.length;
  if (String(most).length > length) throw new Refusal(`${titles[column]}位数过短，请加长`);

  const numbers = new Set(
    isKept ? db.all<{ number: string }>("SELECT number FROM goods").map((row) => row.number) : [],
  );
  let last = 0;
  const nextNumber = () => {
    let next: string;
    do next = String(++last).padStart(length, "0");
    while (numbers.has(next));
    return next;
  };
  const codeOf = (id: number) => {
    const own = String(id).padStart(length, "0");
    return isUsed(db, own) ? takeCode(db, length).padStart(length, "0") : own;
  };
  isNumbering = true;
  try {
    await inPieces(db, goods, ({ id }) => {
      if (column === "code") db.update("goods", id, { code: "" });
      db.update("goods", id, { [column]: column === "code" ? codeOf(id) : nextNumber() });
      rememberRecord(db, goodsKind, id);
    });
  } finally {
    isNumbering = false;
  }
  writeLog(call, `批量设置商品${titles[column]}${goods.length}个`);
  return { info: `已设置${goods.length}个商品` };
}
