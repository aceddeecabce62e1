import { exact, round } from "../../contract/decimal";
import { placesOf } from "../../contract/sysCfg";
import { withoutTax } from "../../contract/tax";
import { enter, removeEntries } from "../books/books";
import { goodsTitle, type Change } from "../books/change";
import { nextPlace } from "../books/places";
import { takeBackSerials } from "../books/serials";
import { takeBackStock } from "../books/stock";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { buyingCost } from "../goods/buying";
import { pricesOf, unitIn } from "../goods/prices";
import { findGoods } from "../goods/store";
import { customer } from "../modules/customer";
import { rememberRecord } from "../records/search";
import { Refusal } from "../refusal";
import { linesOf, type BillRow, type LineRow } from "./bill";
import { sumOf } from "./figures";
import { moveGoods, rememberBatches } from "./goodsMoves";
import { goodsBillFacts, isMoneyKind, type GoodsBillFacts } from "./kinds";
import { bookMoney, settle } from "./money";
import { demandDeposit, demandReturnable, isOrder, orderOf, refreshOrder, sourceOf } from "./orders";

interface Expense {
  account: number;
  money: string;
}

/**
 * What one piece is sold for, without tax. Where the line has a price with tax, that one is exact, and `discountprice`
 * may be off by a rounding: it was divided back from the line's rounded amount without tax.
 */
const netPriceOf = ({ discountprice, tax_discountprice, tax_rate }: LineRow) =>
  tax_discountprice === null ? discountprice : withoutTax(tax_discountprice, tax_rate);

/** Where the company wants it, nothing is sold below what it costs: both without tax. */
export function checkPrices(db: Db, { id, kind }: BillRow) {
  const settings = readSettings(db);
  if (kind !== "sale" || settings.open_chkprice !== "1") return;
  const places = placesOf(settings.price_decimal_digits);
  for (const line of linesOf(db, id)) {
    const { goods, attr, unit, zp } = line;
    if (zp) continue;
    const stored = findGoods(db, goods);
    const { buy } = pricesOf(stored, unitIn(stored, unit), attr);
    if (round(netPriceOf(line), places) < round(buyingCost(settings, buy), places))
      throw new Refusal(`[ ${goodsTitle(db, goods, attr)} ]售价低于进价`);
  }
}

/** The delivery address goes to the customer once, not again with every later approval. */
function keepAddress(db: Db, bill: BillRow) {
  const { syncDev, ...posted } = JSON.parse(bill.posted) as Record<string, string>;
  if (syncDev !== "1" || !bill.customer) return;
  const { deliveryname: contacts, deliverymobile: tel, deliveryaddress: add } = posted;
  const known = Object.entries({ contacts, tel, add }).filter(([, value]) => value);
  db.update("customer", bill.customer, Object.fromEntries(known) as Record<string, string>);
  rememberRecord(db, customer, bill.customer);
  db.update("bill", bill.id, { posted: JSON.stringify(posted) });
}

function bookGoods(db: Db, change: Change, facts: GoodsBillFacts, bill: BillRow) {
  const { id, time, user, customer: buyer } = bill;
  const lines = linesOf(db, id);
  const expenses = db.all<Expense>("SELECT account, money FROM bill_expense WHERE bill = ?", id);
  checkPrices(db, bill);
  moveGoods({ db, change, facts, bill }, lines, sumOf(expenses.map(({ money }) => money)).toFixed());

  const entry = { time, module: bill.kind, bill: id };
  const party = facts.partner && bill[facts.partner];
  if (facts.owes && facts.partner && party) {
    enter(db, facts.partner, { ...entry, party, amount: bill.debt, type: facts.type });
  }
  const { pays, points } = facts;
  if (pays && bill.account && !exact(bill[pays.amount]).eq(0)) {
    const text = (bill.price_type === 2 && pays.retailText) || pays.text;
    const amount = exact(bill[pays.amount]).times(pays.sign).toFixed();
    enter(db, "account", { ...entry, party: bill.account, amount, type: pays.type, text, user });
  }
  for (const { account, money } of expenses) {
    const amount = exact(money).times(-1).toFixed();
    enter(db, "account", { ...entry, party: account, amount, type: facts.expenses ?? 0, text: "其他支出", user });
  }
  if (buyer && exact(bill.balance).gt(0)) {
    enter(db, "stored", { ...entry, party: buyer, amount: `-${bill.balance}`, type: pays?.type ?? 0 });
    change.touchStoredValue(buyer);
  }
  if (buyer && points && !exact(bill.integral_val).eq(0)) {
    const amount = exact(bill.integral_val).times(points.sign).toFixed();
    enter(db, "points", { ...entry, party: buyer, amount, type: points.type, user, data: bill.data });
  }
  keepAddress(db, bill);
}

/** Puts a bill in force. `change.judge()` must follow. */
export function book(db: Db, change: Change, draft: BillRow) {
  // The order that it delivers, or the bill whose goods it brings back.
  const source = sourceOf(db, draft);
  if (source?.approved === 0) throw new Refusal("原单据未审核");
  // A bill gets its place with its first approval and keeps it when that is reversed.
  const wasInForce = draft.place !== null;
  // What was delivered before the order was stopped may be reversed and approved again.
  if (source?.is_stop && !wasInForce) throw new Refusal("原单据已终止");
  if (isMoneyKind(draft.kind)) settle(db, draft.kind, draft);
  const bill: BillRow = { ...draft, approved: 1, place: draft.place ?? nextPlace(db) };
  db.update("bill", bill.id, { approved: 1, place: bill.place });
  const facts = goodsBillFacts(bill.kind);
  if (facts) bookGoods(db, change, facts, bill);
  else if (isMoneyKind(bill.kind)) bookMoney(db, change, bill.kind, bill);
  if (source && isOrder(source.kind)) refreshOrder(db, source);
  demandDeposit(db, bill);
  if (source && !isOrder(source.kind)) demandReturnable(db, source);
}

/** Takes back exactly what the approval booked. `change.judge()` must follow. */
export function unbook(db: Db, change: Change, bill: BillRow) {
  removeEntries(db, bill.kind, bill.id);
  if (bill.customer) change.touchStoredValue(bill.customer);
  rememberBatches(db, bill);
  takeBackStock(db, change, bill.kind, bill.id);
  takeBackSerials(db, change, bill.kind, bill.id);
  db.update("bill", bill.id, { approved: 0 });
  const order = orderOf(db, bill);
  if (order) refreshOrder(db, order);
}
