/*
 * Answers questions about serial numbers: which ones may be picked for a line, where each one is
 * and what moved it, which lie in a warehouse for a count, and whether a scanned code fits. Status
 * and place are not stored but computed in SQL from the movements. One list verb serves two
 * screens, and the field getType decides both the right demanded and the query run. Picking and
 * scanning share the conditions of fitsLine, so a code offered by the one is judged by the same
 * rules in the other.
 */
import type { Rows } from "../../contract/replies";
import type { SerialMovement, TrackedSerial } from "../../contract/replies/counts";
import { visible } from "../bills/bill";
import type { Call, Answers } from "../calls/call";
import { idOf } from "../calls/fields";
import { joined, list } from "../calls/lists";
import { granted } from "../calls/grants";
import { goodsFilters } from "../goods/filters";
import { itemOf } from "../goods/references";
import { fitsLine, isInStock, isSold, serialNumbers } from "../goods/serials";
import { contains } from "../records/kind";
import { Refusal } from "../refusal";
import { causeOf, pieceMovementName } from "../stock/movements";
import { demandWarehouse } from "../stocktaking/lines";
import { markNow, serialsSeenAt } from "../stocktaking/reading";
import { codesAt } from "../stocktaking/serials";

const isTracking = ({ fields }: Call) => fields.getType === "lists";

/**
 * Gives only id and code, narrowed by fitsLine to the line that asks.
 */
const pick = (call: Call) =>
  list<Rows["/serial/lists"], Rows["/serial/lists"]>(call, {
    columns: "serial.id, serial.code",
    from: `(${serialNumbers}) AS serial`,
    where: fitsLine(call),
    filters: { keyword: contains("serial.code") },
    sort: { free: { id: "serial.id", code: "serial.code" } },
    order: "serial.code",
  });

interface Tracked {
  id: number;
  code: string;
  status: string;
  name: string;
  spec: string;
  item: string | null;
  warehouse: string;
}

interface Moved {
  id: number;
  type: number;
  moved: number;
  module: string;
  goods: number;
  bill: number | null;
  number: string;
  time: string;
}

/**
 * The first branch that holds wins, so a number in stock reads 未销售 even if it was sold before. The
 * texts are also compared with by the type filter in track.
 */
const status = `CASE WHEN ${isInStock("serial")} THEN '未销售' WHEN ${isSold("serial")} THEN '已销售' ELSE '其他' END`;
/** Where it lies, or lay last. */
const place = `(SELECT warehouse FROM book_serial WHERE goods = serial.goods AND code = serial.code
  GROUP BY warehouse ORDER BY sum(moved) DESC, max(id) DESC LIMIT 1)`;

/**
 * The place of a number is the warehouse with the highest sum of movements: in at A, out at A, in
 * at B gives 0 and 1, hence B. Once all sums are 0 the latest movement decides. The grant is
 * tested on that place, so a number is hidden when it lies in a closed warehouse, even if it
 * passed through an open one. Type 1, 2 or 3 selects a status, 0 or none selects all, and a number
 * beyond these matches nothing.
 */
const track = (call: Call) =>
  list(
    call,
    {
      columns: `serial.id, serial.code, ${status} AS status, goods.name, spec, goods_item.name AS item,
        (SELECT name FROM warehouse WHERE id = ${place}) AS warehouse`,
      from: `(${serialNumbers}) AS serial JOIN goods ON goods.id = serial.goods
        LEFT JOIN goods_item ON goods_item.goods = serial.goods AND item = serial.attr`,
      where: [
        granted(call.db, call.user, "db_warehouse", place),
        !!Number(call.fields.type) && [
          `${status} = ?`,
          ["", "未销售", "已销售", "其他"][Number(call.fields.type)] ?? "",
        ],
      ],
      filters: {
        ...goodsFilters,
        keyword: contains("serial.code || ' ' || goods.name"),
        code: contains("serial.code"),
        codes: goodsFilters.code!,
        warehouse: `${place} = CAST(? AS INTEGER)`,
      },
      sort: { free: { id: "serial.id", code: "serial.code" } },
      order: "serial.id DESC",
    },
    ({ name, spec, item, warehouse, ...serial }: Tracked): TrackedSerial => ({
      ...serial,
      goodsInfo: { name, spec },
      attrInfo: item ? { name: item } : null,
      warehouseInfo: { name: warehouse },
    }),
  );

export default {
  lists: {
    // Right and reader must branch on the same test; otherwise the tracking list could be read
    // with a mere login.
    right: (call) => (isTracking(call) ? "data_form" : "login"),
    read: (call) => (isTracking(call) ? track(call) : pick(call)),
  },
  /** The bills that moved a serial number, the last one first. */
  trackDetail: {
    right: "data_form",
    // The id names one movement; its goods, attr and code then find the other movements of the
    // same piece. The left join lets a movement have no bill, in which case the id becomes an
    // empty text.
    read: (call) =>
      list(
        call,
        {
          columns: `book.id, type, moved, module, book.goods, bill.id AS bill,
            ifnull(bill.number, '') AS number, book.time`,
          from: "book_serial book LEFT JOIN bill ON bill.id = book.bill",
          where: [
            [
              `(book.goods, book.attr, book.code) = (SELECT goods, attr, code FROM book_serial WHERE id = ?)`,
              idOf(call.fields),
            ],
            granted(call.db, call.user, "db_warehouse", "book.warehouse"),
            ...visible(call),
          ],
          order: "book.id DESC",
        },
        ({ id, type, moved, module, goods, bill, number, time }: Moved): SerialMovement => ({
          id,
          type: { name: pieceMovementName(type, moved > 0) },
          module: causeOf(module),
          typedata: { id: bill ?? "", goods, number, time },
        }),
      ),
  },
  /** All that lie there, for a count. */
  pdLists: {
    right: "room_add",
    read(call) {
      const { db, fields } = call;
      const warehouse = idOf(fields, "warehouse");
      // Without a warehouse this check is skipped and the spot carries the missing value on.
      if (warehouse) demandWarehouse(call, warehouse);
      const spot = { goods: idOf(fields, "goods") ?? 0, attr: itemOf(fields.attr), warehouse };
      // The codes and the serialsSeenAt result are taken for the same spot in one reply, so that a
      // count has both from the same reading.
      return { info: { arr: codesAt(db, spot), seen: serialsSeenAt(db, markNow(db), spot) } };
    },
  },
  /** May the scanned code go on this line? */
  getInfo: {
    right: "login",
    // Only looks and reserves nothing, so the code may be gone by the time the bill is saved.
    look(call) {
      const code = call.fields.code?.trim() ?? "";
      const { where, values } = joined([["serial.code = ?", code], ...fitsLine(call)]);
      // An empty or missing code skips the query and ends in the same refusal as an unknown one.
      const found = code && call.db.get(`SELECT 1 FROM (${serialNumbers}) AS serial ${where}`, ...values);
      if (!found) throw new Refusal(`串码【${code}】不存在或状态不正确`);
      return { info: "串码可用" };
    },
  },
} satisfies Answers<"serial">;
