import { EMPTY_BATCH } from "../../contract/bills";
import { among, soldCodes } from "../books/codes";
import { followPiece } from "../books/soldPieces";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import type { Condition } from "../calls/lists";
import { stockSeen } from "../calls/grants";
import type { Db, Value } from "../db/database";
import { itemOf } from "./references";

/** Why a scanned serial number is refused that several goods have: a chooser knows none and would open empty. */
export const SEVERAL_HAVE_IT = "该串码对应多个商品，请从选择商品进入";

/** Every place that a serial number has been in; `here` is 1 where it lies now. */
export const serialPlaces = `SELECT goods, attr, code, warehouse, batch, sum(moved) AS here, max(id) AS last
  FROM book_serial GROUP BY goods, code, attr, warehouse, batch`;

/** Every serial number once. Its id is that of its first movement. */
export const serialNumbers = "SELECT goods, attr, code, min(id) AS id FROM book_serial GROUP BY goods, code, attr";

const movements = (serial: string) => `FROM book_serial WHERE goods = ${serial}.goods AND code = ${serial}.code`;
export const isInStock = (serial: string) => `(SELECT sum(moved) ${movements(serial)}) > 0`;

/** It went out with a sale and lies nowhere now, so it can come back. */
export const isSold = (serial: string) =>
  `(SELECT sum(moved) ${movements(serial)}) = 0 AND EXISTS (SELECT 1 ${movements(serial)} AND ${among("type", soldCodes)})`;

/** The sale that a return is made from, as the look-ups for its lines name it. */
export const saleOf = ({ fields }: Pick<Call, "fields">) => idOf(fields, "sale_id");

/** A customer brings back what this sale gave him, and not twice. */
export const isOutWith = (db: Db, sale: number, goods: number, code: string) =>
  followPiece(db, goods, code).sales.includes(sale);

/** The serial numbers of a goods that a sale still has out, as JSON. */
function codesOut(db: Db, sale: number, goods: number): string {
  const sold = db.all<{ code: string }>("SELECT code FROM book_serial WHERE bill = ? AND goods = ?", sale, goods);
  return JSON.stringify(sold.map(({ code }) => code).filter((code) => isOutWith(db, sale, goods, code)));
}

/** `batch` as lines and pickers tell it: undefined where any will do. */
export const batchOf = (batch: string | undefined) => (batch === EMPTY_BATCH ? "" : batch || undefined);

/** What a customer can bring back: any sold piece, or those of the sale that the return is made from. */
function returnable(call: Call): [string, ...Value[]] {
  const sale = saleOf(call);
  if (!sale) return [isSold("serial")];
  const goods = idOf(call.fields, "goods") ?? 0;
  return [`${isSold("serial")} AND serial.code IN (SELECT value FROM json_each(?))`, codesOut(call.db, sale, goods)];
}

/** Which serial numbers a line can take: those that lie there, or on a sale return the sold ones. */
export function fitsLine(call: Call): Condition[] {
  const { db, user, fields } = call;
  const attr = itemOf(fields.attr);
  const batch = batchOf(fields.batch);
  const seen = stockSeen(db, user);
  let inPlace = "warehouse = ?";
  const place: Value[] = [idOf(fields, "warehouse")];
  if (batch !== undefined) {
    inPlace += " AND batch = ?";
    place.push(batch);
  }
  if (seen) {
    const [where, ...values] = seen;
    inPlace += ` AND (${where})`;
    place.push(...values);
  }
  const here = `(SELECT sum(moved) ${movements("serial")} AND ${inPlace}) > 0`;
  const [fits, ...values] = fields.type === "1" ? returnable(call) : [here, ...place];
  // What the line already holds stays to be seen, so that it can be taken off.
  const held = JSON.stringify((fields.serial ?? "").split(","));
  return [
    ["serial.goods = ?", idOf(fields, "goods")],
    attr && ["serial.attr = ?", attr],
    [`${fits} OR serial.code IN (SELECT value FROM json_each(?))`, ...values, held],
  ];
}
