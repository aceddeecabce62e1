/*
 * Answers a request about one order with its head, its lines with what is delivered and still
 * open, and the bills made from it. `logOf` loads the order through `findBill`, so one that is
 * hidden from the caller is refused as if it did not exist. Prices and quantities go through the
 * caller's `tellers` before they leave, and `changeLogVerb` ties the reading to the right that it
 * needs.
 */
import { priceSide } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import type { LoggedLine, OrderLog } from "../../contract/replies/orderLog";
import { placesOf } from "../../contract/sysCfg";
import type { Call, Verb } from "../calls/call";
import { idOf } from "../calls/fields";
import { holds } from "../calls/rights";
import { tellers } from "../calls/tells";
import { readSettings } from "../company";
import { named } from "../records/names";
import { findBill, linesOf, type LineRow } from "./bill";
import { listBills } from "./list";
import { approval, showLine } from "./load";
import { depositLeft, progressOf, statusOf } from "./orders";

/** An order with how much of each line is delivered, and the bills made from it, drafts too: they hold it fast. */
function logOf(call: Call, kind: "sor" | "bor"): { info: OrderLog } {
  const { db } = call;
  const order = findBill(call, kind, { id: idOf(call.fields) });
  const { money, quantity } = tellers(call);
  const side = priceSide(kind);
  // These are the places of quantities, not of prices: `progressOf` works out pieces with them.
  const places = placesOf(readSettings(db).num_decimal_digits);
  const head: OrderLog["class"] = {
    number: order.number,
    time: order.time,
    data: order.data,
    type: approval(order.approved),
    state: order.approved ? statusOf(order).name : "",
    userinfo: named(db, "user", order.user),
    accountinfo: named(db, "account", order.account),
    customerinfo: kind === "sor" ? named(db, "customer", order.customer) : undefined,
    supplierinfo: kind === "bor" ? named(db, "supplier", order.supplier) : undefined,
    total: money(order.total, side),
    cost: money(order.cost, side),
    actual: money(order.actual, side),
    // What was paid in advance to a supplier is no price yet.
    deposit: money(order.deposit, kind === "sor" ? "sale" : "free"),
    deposit_surplus: money(depositLeft(db, order), kind === "sor" ? "sale" : "free"),
  };
  const shown = (line: LineRow): LoggedLine => {
    const { img, name, attrStr, number, spec, brandName, location, warehouseDis, batch, is_package, unitName } =
      showLine(db, line);
    const { open, taken } = progressOf(line, places);
    return {
      img,
      name,
      attr: attrStr,
      number,
      spec,
      brand: brandName,
      location,
      warehouse: warehouseDis,
      batch,
      is_package,
      unitName,
      discountprice: money(line.discountprice, side),
      total: money(line.total, side),
      nums: quantity(line.nums),
      nums_already: quantity(taken),
      nums_not: quantity(open),
    };
  };
  // The request's own fields are replaced, not extended: a filter or page sent along with the
  // order's id would otherwise reach `listBills` too.
  const of = { ...call, fields: { source: String(order.id), limit: "1000" } };
  // Whoever may read the order but not open bills of that kind gets an empty list, not a refusal.
  // The field of the other kind stays undefined below, so "none to show" and "does not apply"
  // remain distinct.
  const made = (by: "sale" | "purchase") => (holds(call.user, billRight(by, "open")) ? listBills(of, by).info : []);
  return {
    info: {
      class: head,
      infoList: linesOf(db, order.id).map(shown),
      saleClassList: kind === "sor" ? made("sale") : undefined,
      purchaseClassList: kind === "bor" ? made("purchase") : undefined,
    },
  };
}

export const changeLogVerb = (kind: "sor" | "bor") =>
  ({ right: billRight(kind, "form"), read: (call) => logOf(call, kind) }) satisfies Verb;
