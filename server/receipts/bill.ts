/*
 * Gathers what the receipt of one saved bill shows. The bill is found first, then the partner's
 * balance before it and its lines; the lines are written one by one or gathered by sizes, and the
 * totals are joined with names and letterhead. Amounts of money pass through one `show` function,
 * which is also handed to the line writer, so that head and lines hide prices alike.
 */
import { billFacts, priceSide } from "../../contract/bills";
import { capitalAmount } from "../../contract/capitals";
import { exact } from "../../contract/decimal";
import type { ReceiptKind } from "../../contract/receipt/fields";
import type { ReceiptData } from "../../contract/receipt/receipt";
import { isOn } from "../../contract/sysCfg";
import { findBill, seeLines } from "../bills/bill";
import { sumOf, totalOf } from "../bills/figures";
import { goodsBillFacts } from "../bills/kinds";
import { balance } from "../books/books";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { holds } from "../calls/rights";
import { hides, HIDDEN } from "../calls/tells";
import { writers } from "../calls/texts";
import { readSettings } from "../company";
import { balanceBefore } from "../debts/ledger";
import { receiptHead } from "../letterheads";
import { named } from "../records/names";
import { linesFor, lineWriter, plainFigure } from "./lines";
import { inSizes } from "./sizes";

/** Prices are hidden from whoever may not see them, unless he enters such bills himself. */
function seesPrices({ user }: Call, kind: ReceiptKind) {
  const { rightsPrefix } = billFacts(kind);
  return holds(user, `${rightsPrefix!}_add / ${rightsPrefix!}_edit`) || !hides(user, priceSide(kind));
}

/** A saved bill as its receipt tells it; one that is not in force yet as if it were. */
export function receiptData(call: Call, kind: ReceiptKind): ReceiptData {
  const { db, fields } = call;
  const bill = findBill(call, kind, { id: idOf(fields) });
  const partner = billFacts(kind).partner!;
  const party = bill[partner] ?? 0;
  // Decided once for the whole receipt: either each text passes unchanged, or the same placeholder
  // stands in for it.
  const show = seesPrices(call, kind) ? (text: string) => text : () => HIDDEN;
  const write = writers(db);
  const money = (amount: string) => show(write.money(amount));
  const head = receiptHead(call);
  const posted = JSON.parse(bill.posted) as Partial<Record<string, string>>;
  // The debt without this bill, to which `arrears` adds the bill's own: 300 before and 120 now
  // print as 420.
  const before = balanceBefore(db, partner, party, bill);
  const nameIn = (table: string, id: number | null) => named(db, table, id)?.name ?? "";

  const lines = seeLines(db, linesFor(db, bill.id));
  const total = totalOf(lines);
  const isPf = isOn(readSettings(db).is_pf);
  const writeLine = lineWriter(db, show);
  // `map` also passes the index, from which the writer numbers the rows. Without sizes there are
  // no size headings, hence the empty `tHeadArr`.
  const { goods, tHeadArr } = isPf ? inSizes(db, lines, writeLine) : { goods: lines.map(writeLine), tHeadArr: [] };
  // `bill.discount` is the amount after the discount, not the reduction: 180 on a total of 200
  // gives a rate of 90% and a reduction of 20. A total of 0 counts as 100%, since it cannot be
  // divided by. With `owes` at 1, an actual amount of 180 and a debt of 50 leave 130 as paid.
  const data = {
    [partner]: nameIn(partner, party),
    user: nameIn("user", bill.user),
    number: bill.number,
    time: bill.time,
    salesman: nameIn("salesman", bill.salesman),
    discount_rate: show(
      total.eq(0) ? "100%" : `${plainFigure(exact(bill.discount).div(total).times(100).toFixed(2))}%`,
    ),
    discount_val_full: money(total.minus(bill.discount).toFixed()),
    cost: money(bill.cost),
    actual: money(bill.actual),
    big_actual: show(capitalAmount(bill.actual)),
    // Deposit and stored value are paid, too.
    money: money(
      exact(bill.actual)
        .minus(exact(bill.debt).times(goodsBillFacts(kind)?.owes ?? 1))
        .toFixed(),
    ),
    qqarrears: money(before),
    bdarrears: money(bill.debt),
    arrears: money(exact(before).plus(bill.debt).toFixed()),
    customerIntegral: partner === "customer" ? plainFigure(balance(db, "points", party)) : "",
    account: nameIn("account", bill.account),
    data: bill.data,
    ...Object.fromEntries(
      ["deliverytime", "deliveryaddress", "deliverymobile", "deliveryname"].map((name) => [name, posted[name] ?? ""]),
    ),
    mname: head.name,
    mtel: head.tel,
    maddress: head.add,
    allnum: sumOf(lines.map(({ nums }) => nums)).toFixed(),
    alltotal: money(total.toFixed()),
    goods,
  };
  return { isPf: isPf ? "1" : "0", tHeadArr, data };
}
