import { moveCodes } from "../../contract/ledgers";
import { ofVisibleBills } from "../bills/bill";
import { among, broughtBackCodes, soldCodes } from "../books/codes";
import type { Call } from "../calls/call";
import type { Condition, Filter, Scope } from "../calls/lists";
import { isLimited } from "../calls/grants";
import { hits } from "../db/search";
import { contains, inClass } from "../records/kind";

export type Side = "sale" | "purchase";
const codes = {
  sale: [...soldCodes, ...broughtBackCodes],
  purchase: [moveCodes.purchase, moveCodes.rePurchase],
} as const;

/** A filter for the records that a column names. */
const through =
  (column: string, table: string) =>
  (filter: Filter): Filter =>
  (asked) => {
    const wanted = typeof filter === "string" ? ([filter, asked] as const) : filter(asked);
    if (!wanted) return false;
    const [condition, ...values] = wanted;
    return [`${column} IN (SELECT id FROM ${table} WHERE ${condition})`, ...values];
  };
const ofBill = through("moved.bill", "bill");
const ofGoods = through("moved.goods", "goods");

const each = (names: readonly string[], filter: (name: string) => Filter) =>
  Object.fromEntries(names.map((name) => [name, filter(name)]));

/** What a report has a row for, and what its keyword, number and remark look through. */
export type About = "goods" | "bill" | "customer";

const filtersOf = (about: About): Record<string, Filter> => ({
  type: (asked) => asked !== "0" && ["moved.type = ?", asked],
  zp: (asked) => asked === "1" && ["moved.gift = 1"],
  warehouse: "moved.warehouse = ?",
  ...each(["user", "salesman", "customer", "supplier", "account"], (name) => ofBill(`${name} = ?`)),
  cus_class: ofBill(through("customer", "customer")(inClass("class", "customer_class"))),
  ...each(["name", "spec", "location"], (name) => ofGoods(contains(name))),
  ...each(["number", "data"], (name) => (about === "bill" ? ofBill : ofGoods)(contains(name))),
  ...each(["brand", "unit"], (name) => ofGoods(`${name} = ?`)),
  class: ofGoods(inClass("class", "goods_class")),
  code: ofGoods(`id IN (SELECT goods FROM barcode WHERE ${contains("barcode.code")})`),
});

function keywordIn({ db, fields }: Call, about: About): Condition {
  const keyword = fields.keyword?.trim();
  if (!keyword) return false;
  if (about === "bill") {
    return [`moved.bill IN (SELECT id FROM bill WHERE ${contains("number || char(10) || data")})`, keyword];
  }
  const [found, ...values] = hits(db, about, keyword);
  return about === "goods"
    ? [`moved.goods IN (${found})`, ...values]
    : [`moved.bill IN (SELECT id FROM bill WHERE customer IN (${found}))`, ...values];
}

const MONTHS = 100 * 86_400_000;

/** A short period is looked up, a long one is read through by goods, where nothing has to be sorted. */
function timeColumn({ start_time, end_time }: Call["fields"]) {
  const days = Date.parse(end_time || "9999-12-31") - Date.parse(start_time || "0001-01-01");
  return days > MONTHS ? "+moved.time" : "moved.time";
}

/** The rows of the stock book that a report is about: its list, its sums and its details go by the same filters. */
export const movedRows = (call: Call, side: Side, about: About): Scope => ({
  from: "book_stock moved",
  where: [[among("moved.type", codes[side])], ofVisibleBills(call), keywordIn(call, about)],
  filters: filtersOf(about),
  time: timeColumn(call.fields),
});

const grantsOfSales = ["merchant", "customer", "warehouse", "user", "account"] as const;

/** Whether a report on sales tells of a part of them: by its filters beside the period, or by what its reader may see. */
export const isNarrowed = ({ db, user, fields }: Call) =>
  ["keyword", ...Object.keys(filtersOf("goods"))].some((name) => !!fields[name] && fields[name] !== "0") ||
  grantsOfSales.some((kind) => isLimited(db, user, kind));
