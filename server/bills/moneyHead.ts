/*
 * Turns the posted fields of a money bill into the head, the account shares and the settlement
 * rows that are to be stored; it writes nothing itself. readMoneyBill runs the steps: settlement
 * rows are read and checked for repeats, then the accounts, and the total is worked out from both.
 * When a stored bill is edited, its saved amounts travel along as `saved` beside the typed ones,
 * so that sumEntered can weigh one against the other. Whether the rows fit what is open is not
 * checked here but in `settle`, which needs them stored first.
 */
import { billFacts, type MoneyBillKind } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import { sumEntered, type Entered } from "../../contract/entered";
import { placesOf } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { idOf, jsonOf } from "../calls/fields";
import { demandGrant } from "../calls/grants";
import { readSettings } from "../company";
import { fromUnits, toUnits } from "../db/amount";
import { Refusal } from "../refusal";
import type { BillRow } from "./bill";
import { sumOf } from "./figures";
import { readCommon } from "./head";
import { moneyBillFacts, type MoneyBillFacts } from "./kinds";
import { savedShares, storedRows, type MoneyPosted, type Settlement } from "./money";

type Typed = string | number | undefined;
interface AccountShare {
  account: string | number;
  money: string | number;
}
interface PostedItem {
  id: string | number;
  hx_cur: string | number;
}

/**
 * A missing amount counts as 0. The way through units and back brings a typed number to the form
 * that amounts have in the database.
 */
const typed = (value: Typed) => exact(fromUnits(toUnits(value ?? 0)));
/** Gives amounts the places that they may have. */
type Sum = (...amounts: Entered[]) => ReturnType<typeof exact>;

/**
 * A list of accounts goes before the single account field, which stands for one share with the
 * whole money.
 */
function readAccounts(
  { db, user, fields }: Call,
  { ask }: NonNullable<MoneyBillFacts["account"]>,
  sum: Sum,
  former?: BillRow,
) {
  const sent = jsonOf<AccountShare[]>(fields, "accountList", []);
  const single = idOf(fields, "account");
  const money = typed(fields.money);
  const shares = sent.length || !single ? sent : [{ account: single, money: money.toFixed() }];
  // Without an account only money of 0 passes, as on a bill that is nothing but a discount.
  if (!shares.length && !money.eq(0)) throw new Refusal(ask);
  // Both sides are cut to the same places before they are compared: shares of 30 and 20 go with
  // money of 50, not with 51.
  if (!sum({ value: sumOf(shares.map((share) => typed(share.money))) }).eq(sum({ value: money }))) {
    throw new Refusal("各账户金额合计与本次金额不一致");
  }
  const saved = new Map(former && savedShares(db, former.id).map((share) => [share.account, share.money]));
  return shares.map((share, at) => {
    const account = idOf({ id: String(share.account) });
    if (!account) throw new Refusal(ask);
    demandGrant(db, user, "account", account);
    return { place: at, account, money: sum({ value: typed(share.money), saved: saved.get(account) }).toFixed() };
  });
}

/** The rows of one list; those of advances take from them. */
function readItems({ fields }: Call, list: string, sum: Sum, saved: Settlement[], sign: 1 | -1 = 1): Settlement[] {
  return jsonOf<PostedItem[]>(fields, list, []).map(({ id, hx_cur }) => {
    const item = Number(id);
    // Negative ids must pass, since opening arrears go by the partner's id made negative.
    // Fractions and text that is no number are refused.
    if (!Number.isSafeInteger(item)) throw new Refusal("提交的数据格式不正确");
    const former = saved.find((row) => row.item === item);
    // The sign comes before the cut, because the saved amount is signed too: 30 typed for an
    // advance becomes -30.
    return { item, amount: sum({ value: typed(hx_cur).times(sign), saved: former?.amount }).toFixed() };
  });
}

function readSettled(call: Call, { settles }: MoneyBillFacts, sum: Sum, saved: Settlement[]): Settlement[] {
  if (settles === "debts") return readItems(call, "billList", sum, saved);
  if (!settles) return [];
  // A write-off needs rows on both sides. `settle` later demands that they cancel out, up to the
  // bill's total.
  const out = readItems(call, "billOutList", sum, saved, -1);
  const into = readItems(call, "billInList", sum, saved);
  if (!out.length || !into.length) throw new Refusal("请先选择核销单据");
  return [...out, ...into];
}

/**
 * checkRows holds each row against the open amount by itself, so two rows of 60 on one bill with
 * 100 open would both pass there.
 */
function demandEachOnce(rows: Settlement[]) {
  const items = new Set(rows.map(({ item }) => item));
  if (items.size < rows.length) throw new Refusal("同一单据不可重复核销");
}

/**
 * Order does not matter, and amounts compare as numbers. One direction is enough, as
 * demandEachOnce has run and the lengths agree.
 */
const isSame = (rows: Settlement[], saved: Settlement[]) =>
  rows.length === saved.length &&
  rows.every(({ item, amount }) => saved.some((row) => row.item === item && exact(row.amount).eq(amount)));

/** A bill of money as it was posted: its head, the accounts, and the rows that it settles. */
export function readMoneyBill(call: Call, kind: MoneyBillKind, former?: BillRow) {
  const { db, fields } = call;
  const facts = moneyBillFacts(kind);
  const places = placesOf(readSettings(db).price_decimal_digits);
  const sum: Sum = (...amounts) => sumEntered(amounts, places);
  const common = readCommon(call, kind, billFacts(kind).partner ?? (fields.cate === "2" ? "supplier" : "customer"));
  const savedItems = former ? storedRows(db, former.id) : [];
  const items = readSettled(call, facts, sum, savedItems);
  demandEachOnce(items);
  const accounts = facts.account ? readAccounts(call, facts.account, sum, former) : [];

  // The screen shows the sum cut as a whole, so the places that the accounts lose count as discount.
  const money = sumOf(accounts.map((share) => share.money));
  // Money of 100 and a discount of 5 give 105 here; the discount stored below is 105 less the
  // money of the accounts.
  const given = sum(
    { value: typed(fields.money), saved: former?.money },
    { value: typed(fields.discount), saved: former?.discount },
  );
  // A write-off comes to nothing, but for what it has let off.
  const letOff = exact(former && isSame(items, savedItems) ? former.total : 0);
  // A write-off has no account to take a total from. It keeps what settleUnseen let off as long as
  // its rows are unchanged, and starts again at 0 otherwise.
  const total = facts.account ? given : letOff;
  if (kind === "store" && money.lte(0)) throw new Refusal("储值金额必须大于0");
  // A gift below 0 would take from what the customer has.
  if (kind === "store" && total.lte(0)) throw new Refusal("合计金额必须大于0");
  // Money of 10 with a discount of -10 has a total of 0 and still passes, because money moves.
  if (total.eq(0) && money.eq(0) && !items.length) throw new Refusal("请输入金额");

  /** Only the quick forms send it, empty when they were opened for no bill. */
  const made = kind === "gather" ? "saleId" : "purchaseId";
  // `settled` is left out, so amountsFor sees no earlier sum and takes nothing off the discount
  // until noteSettled has written one.
  const posted: MoneyPosted = {
    hxMethod: fields.hxMethod ?? "",
    first: idOf(fields, made),
    ...(fields[made] !== undefined && { paysOpen: true }),
  };
  // The two nulls stand before `common`, so that a partner given there replaces its null and the
  // other side is cleared.
  const head = {
    customer: null,
    supplier: null,
    ...common,
    money: money.toFixed(),
    discount: total.minus(money).toFixed(),
    total: total.toFixed(),
    actual: total.toFixed(),
    posted: JSON.stringify(posted),
  };
  return { head, accounts, items };
}
