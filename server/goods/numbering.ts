import type { Answer, Call } from "../calls/call";
import { writeLog } from "../calls/log";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import { rememberGoods } from "./save";

/** Of the barcodes that the goods editor makes of `nextCode`. */
export const CODE_LENGTH = 8;

/** A number that no barcode is made of yet: the id of the next goods, where that is free. */
export function nextCode(db: Db): string {
  const last = db.get<{ seq: number }>("SELECT seq FROM sqlite_sequence WHERE name = 'goods'")?.seq ?? 0;
  let next = last + 1;
  while (db.get("SELECT 1 FROM barcode WHERE code = ?", String(next).padStart(CODE_LENGTH, "0"))) next++;
  return String(next);
}

const titles = { number: "编号", code: "条码" };

/** Gives every goods a code or barcode of that length; what is there can be kept. */
export function numberAll(call: Call, column: "number" | "code"): Answer {
  const { db, fields } = call;
  const length = Number(fields.len);
  if (!Number.isInteger(length) || length < 1 || length > 20) throw new Refusal(`${titles[column]}位数不正确`);
  const isKept = fields.isKeep === "1";
  // Goods whose items have barcodes of their own need none.
  const goods = db.all<{ id: number }>(
    `SELECT id FROM goods WHERE ${column === "code" ? "def_code = 0" : "1"} ${isKept ? `AND ${column} = ''` : ""} ORDER BY id`,
  );
  if (!isKept) for (const { id } of goods) db.update("goods", id, { [column]: "" });
  const source = column === "code" ? "barcode" : "goods";
  const taken = new Set(db.all<{ used: string }>(`SELECT ${column} AS used FROM ${source}`).map(({ used }) => used));
  let last = 0;
  for (const { id } of goods) {
    let next: string;
    do next = String(++last).padStart(length, "0");
    while (taken.has(next));
    if (next.length > length) throw new Refusal(`${titles[column]}位数过短，请加长`);
    db.update("goods", id, { [column]: next });
    rememberGoods(db, id);
  }
  writeLog(call, `批量设置商品${titles[column]}${goods.length}个`);
  return { info: `已设置${goods.length}个商品` };
}
