/*
 * Lists the rows of book_stock as movements of goods, newest first, and puts their types into
 * words. The query is narrowed by the warehouses granted to the caller, by the bills visible to
 * him and by the fields of the call; a mapper then shapes each row for the reply. Quantities,
 * prices and sums pass through the caller's tellers there, so what he may not see is settled per
 * row and not in the SQL. The naming helpers work on bare type codes and modules, and two of them
 * are exported for other lists of movements.
 */
import { EMPTY_BATCH, isBillKind, priceSide, type BillKind } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import { moveCodes, movesAtCost, moveTitles } from "../../contract/ledgers";
import type { StockMovement } from "../../contract/replies/stock";
import { visible } from "../bills/bill";
import { mayOpen } from "../books/ledger";
import { OPENING_STOCK } from "../books/stock";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { list, type Condition } from "../calls/lists";
import { granted } from "../calls/grants";
import { tellers } from "../calls/tells";
import { readSettings } from "../company";
import { itemOf } from "../goods/references";
import { contains, nameOf } from "../records/kind";

/** What moves goods without a bill. */
const names: Partial<Record<number, string>> = {
  [moveCodes.openingStock]: "期初库存",
  [moveCodes.revaluation]: "成本调整",
};
/**
 * Types in movesAtCost are worth their booked cost, the others the total of their line. The sign
 * is dropped, since the direction is told in words. Column and sort key share this text, so the
 * list sorts by the very value it shows; it needs book_stock under the alias "book".
 */
const valueSql = `abs(iif(book.type IN (${movesAtCost.join()}), book.cost, book.total))`;

/**
 * A row as the query returns it, with decimals as text. Only amount and cost keep their sign;
 * nums1 and value are absolute already. An empty maker or partner becomes null in the reply.
 */
interface Moved {
  id: number;
  goods: number;
  type: number;
  module: string;
  bill: number | null;
  amount: string;
  cost: string;
  nums1: string;
  value: string;
  time: string;
  number: string;
  maker: string;
  partner: string;
}

/** The kind of bill that caused a movement, "" where there is none. */
export const causeOf = (module: string) => (module === OPENING_STOCK || isBillKind(module) ? module : "");
/**
 * The fixed names win over the titles of bills. A title loses only a 单 at its very end, so 销售单
 * would read 销售; a type that neither table knows gives "".
 */
const movementName = (type: number) => names[type] ?? moveTitles[type]?.replace(/单$/, "") ?? "";

/** The row of a stock list that a movement belongs to. */
const ofSpot = (id: number | null): Condition => [
  `(book.goods, book.attr, book.warehouse, book.batch, book.product_time) =
     (SELECT goods, attr, warehouse, batch, product_time FROM book_stock WHERE id = ?)`,
  id,
];

/** What a movement is called from where the goods stand. */
function directionOf(type: number, isIn: boolean) {
  // Both sides of a transfer are booked under one type, so the sign alone tells them apart.
  if (type === moveCodes.allocation) return isIn ? "调入" : "调出";
  return isIn ? "增加" : "减少";
}

/** What moved a single piece; a transfer moves it twice. */
export const pieceMovementName = (type: number, isIn: boolean) =>
  type === moveCodes.allocation ? directionOf(type, isIn) : movementName(type);

/** Every movement of a goods, newest first. */
export function movements(call: Call) {
  const { db, user, fields } = call;
  const { money, priceOf, quantity } = tellers(call);
  const isNums1 = Number(readSettings(db).enable_nums1);
  return list(
    call,
    {
      columns: `book.id, book.goods, book.type, book.module, book.bill, decimal(book.amount) AS amount, decimal(book.cost) AS cost,
        decimal(abs(book.nums1)) AS nums1, decimal(${valueSql}) AS value, book.time, ifnull(bill.number, '') AS number,
        ${nameOf("user", "bill.user")} AS maker,
        ${nameOf("customer", "bill.customer")} || ${nameOf("supplier", "bill.supplier")} AS partner`,
      from: "book_stock book LEFT JOIN bill ON bill.id = book.bill",
      where: [
        granted(db, user, "db_warehouse", "book.warehouse"),
        ...visible(call),
        // Empty: any; -1: the pieces without an item.
        !!fields.attr && ["book.attr = ?", itemOf(fields.attr)],
        // Missing: any; empty: what lies there without a batch.
        fields.batch !== undefined && ["book.batch = ?", fields.batch === EMPTY_BATCH ? "" : fields.batch],
        !!fields.tid && ofSpot(idOf(fields, "tid")),
      ],
      filters: {
        goods: "book.goods = ?",
        warehouse: "book.warehouse = ?",
        number: contains("bill.number"),
        data: contains("bill.data"),
        user: "bill.user = ?",
        account: "bill.account = ?",
        keyword: contains("bill.number || char(10) || bill.data"),
      },
      time: "book.time",
      sort: {
        free: { time: "book.time", number: "number", nums: "abs(book.amount)" },
        cost: { total: valueSql },
      },
      order: "book.time DESC, book.id DESC",
    },
    ({ id, type, module, bill, amount, cost, maker, partner, ...row }: Moved): StockMovement => {
      // The unsigned size serves as the quantity and as the divisor of the price: a sale of -3
      // pieces for 27 shows 3 at 9.
      const size = exact(amount).abs();
      // What goods were sold for stays whole here, also beside hidden sale prices.
      const tells = movesAtCost.includes(type) || priceSide(module as BillKind) === "cost" ? "cost" : "free";
      // Direction follows the sign of the amount. Where the amount is "0" the sign of the cost
      // decides, so a mere change of cost by -12 reads 减少.
      return {
        id,
        type: { nod: type, name: movementName(type) },
        direction: directionOf(type, !(amount === "0" ? cost : amount).startsWith("-")),
        totalNums: quantity(size.toFixed()),
        isNums1,
        nums1: quantity(row.nums1),
        number: row.number,
        time: row.time,
        price: priceOf(row.value, size, tells),
        totalMoney: money(row.value, tells),
        personinfo: partner ? { name: partner } : null,
        userinfo: maker ? { name: maker } : null,
        module: causeOf(module),
        root: mayOpen(user, module as BillKind),
        typedata: { id: bill ?? "", goods: row.goods },
      };
    },
  );
}
