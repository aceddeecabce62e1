import { billKind, billRight } from "../../contract/bills";
import { placesOf } from "../../contract/sysCfg";
import type { Answer, Call, Verb } from "../calls/call";
import { idOf } from "../calls/fields";
import { hidePrices } from "../calls/rights";
import { writers } from "../calls/texts";
import { readSettings } from "../company";
import { named } from "../records/names";
import { findBill, linesOf, type LineRow } from "./bill";
import { listBills } from "./list";
import { approval, showLine } from "./load";
import { depositLeft, progressOf, statusOf } from "./orders";

const made = { sor: "sale", bor: "purchase" } as const;

/** An order with how much of each line is delivered, and the bills made from it, drafts too: they hold it fast. */
function logOf(call: Call, kind: "sor" | "bor"): Answer {
  const { db, user } = call;
  const order = findBill(call, kind, { id: idOf(call.fields) });
  const { money, quantity } = writers(db);
  const places = placesOf(readSettings(db).num_decimal_digits);
  const partner = billKind(kind).partner!;

  const head = {
    number: order.number,
    time: order.time,
    data: order.data,
    type: approval(order.approved),
    state: order.approved ? statusOf(order).name : "",
    userinfo: named(db, "user", order.user),
    accountinfo: named(db, "account", order.account),
    [`${partner}info`]: named(db, partner, order[partner]),
    total: money(order.total),
    cost: money(order.cost),
    actual: money(order.actual),
    deposit: money(order.deposit),
    deposit_surplus: money(depositLeft(db, order)),
  };
  const shown = (line: LineRow) => {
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
      discountprice: money(line.discountprice),
      total: money(line.total),
      nums: quantity(line.nums),
      nums_already: quantity(taken),
      nums_not: quantity(open),
    };
  };
  const of = { ...call, fields: { source: String(order.id), limit: "1000" } };
  const amounts = ["total", "cost", "actual"] as const;
  const lineAmounts = ["discountprice", "total"] as const;
  const isSelling = kind === "sor";
  return {
    info: {
      class: hidePrices(
        user,
        [head],
        isSelling ? { sale: [...amounts, "deposit", "deposit_surplus"] } : { purchase: [...amounts] },
      )[0],
      infoList: hidePrices(user, linesOf(db, order.id).map(shown), {
        [isSelling ? "sale" : "purchase"]: [...lineAmounts],
      }),
      [`${made[kind]}ClassList`]: listBills(of, made[kind]).info,
    },
  };
}

export const changeLogVerb = (kind: "sor" | "bor") =>
  ({ right: billRight(kind, "form"), read: (call) => logOf(call, kind) }) satisfies Verb;
