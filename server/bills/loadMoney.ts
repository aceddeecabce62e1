import type { MoneyBillKind } from "../../contract/bills";
import { moveTitles } from "../../contract/ledgers";
import { exact } from "../../contract/decimal";
import type { AccountShare, MoneyBillHead, OpenBill, SettledBill } from "../../contract/replies/loadedBills";
import { advanceTypes, allocate, openItems, type OpenItem } from "../books/openItems";
import type { Db } from "../db/database";
import { named } from "../records/names";
import type { BillRow } from "./bill";
import { sumOf } from "./figures";
import { moneyBillFacts } from "./kinds";
import { showCommon, type Whole } from "./load";
import { amountsFor, partnerOf, settledRows, type MoneyPosted } from "./money";

/** The rows that the bill settles, as if it had not settled them yet: so it can be saved again. */
function settledItems(db: Db, bill: BillRow) {
  const partner = partnerOf(bill);
  const items = new Map(openItems(db, partner, [["party = ?", bill[partner]]]).map((item) => [item.id, item]));
  return settledRows(db, bill).flatMap(({ item, amount }) => {
    const found = items.get(item);
    if (!found) return [];
    const open = bill.approved ? exact(found.open).plus(amount).toFixed() : found.open;
    const isAdvance = advanceTypes.includes(found.type);
    const hx_cur = exact(amount).times(isAdvance ? -1 : 1);
    return [{ isAdvance, row: { ...showItem({ ...found, open }, (value) => value), hx_cur: hx_cur.toFixed() } }];
  });
}

/** A bill with what it left when it was made, what was settled of it since, and what is open. */
export function showItem(
  { id, number, module, type, amount, open }: OpenItem,
  write: (value: string) => string,
): OpenBill {
  const isAdvance = advanceTypes.includes(type);
  const [made, left] = isAdvance ? [exact(amount).times(-1), exact(open).times(-1)] : [exact(amount), exact(open)];
  return {
    id,
    number,
    module,
    type: { nod: type, name: moveTitles[type] ?? "" },
    increase: isAdvance ? "" : write(made.toFixed()),
    or: isAdvance ? write(made.toFixed()) : "",
    hx: write(made.minus(left).toFixed()),
    surplus: write(left.toFixed()),
  };
}

function showAccounts(db: Db, bill: number) {
  const accountList = db.all<AccountShare>(
    `SELECT account, name AS accountDis, money FROM bill_account JOIN account ON account.id = account
     WHERE bill = ? ORDER BY place`,
    bill,
  );
  return {
    accountIdStr: accountList.map(({ account }) => account).join(","),
    accountNameStr: accountList.map(({ accountDis }) => accountDis).join(","),
    accountList,
  };
}

/** A write-off lets an advance pay what the same partner owes, or is owed. */
export const categoryOf = (bill: Pick<BillRow, "supplier">) =>
  partnerOf(bill) === "customer" ? { nod: 1, name: "预收抵扣应收" } : { nod: 2, name: "预付抵扣应付" };

/** What a write-off settles with what. */
function showBothSides(db: Db, bill: BillRow) {
  const items = settledItems(db, bill);
  const side = (ofAdvances: boolean) => items.filter(({ isAdvance }) => isAdvance === ofAdvances);
  return {
    cate: categoryOf(bill),
    billOutList: side(true).map(({ row }) => row),
    billInList: side(false).map(({ row }) => row),
  };
}

/** What a row can still settle: others may have paid its debt while the bill waits. */
const stillSettled = ({ id, surplus, hx_cur }: SettledBill) =>
  sumOf([...allocate([{ id, open: surplus }], hx_cur).values()]);

function showSettled(db: Db, bill: BillRow) {
  const billList = settledItems(db, bill).map(({ row }) => row);
  const hjhx = sumOf(billList.map((row) => row.hx_cur));
  // As its approval would leave it, and as it is saved again from the screen.
  const { discount, total } = amountsFor(bill, sumOf(billList.map(stillSettled)));
  return {
    discount,
    total,
    billList,
    hjhx: hjhx.toFixed(),
    bcys: exact(total).minus(hjhx).toFixed(),
    hxMethod: (JSON.parse(bill.posted) as MoneyPosted).hxMethod,
  };
}

export const showPartners = (db: Db, { customer, supplier }: BillRow) => ({
  customerinfo: named(db, "customer", customer),
  supplierinfo: named(db, "supplier", supplier),
});

/** A receipt, a payment, a write-off, or value that a customer stores. */
export function loadMoneyBill(db: Db, kind: MoneyBillKind, bill: BillRow): Whole<MoneyBillHead> {
  const { account, settles } = moneyBillFacts(kind);
  const accounts = account && showAccounts(db, bill.id);
  const settled = settles === "debts" ? showSettled(db, bill) : undefined;
  const bothSides = settles === "both" ? showBothSides(db, bill) : undefined;
  return {
    ...showCommon(db, bill),
    ...showPartners(db, bill),
    // The application takes amounts only from a bill without a category.
    money: account && bill.money,
    discount: settled?.discount ?? (account && bill.discount),
    total: settled?.total ?? (account && bill.total),
    accountIdStr: accounts?.accountIdStr,
    accountNameStr: accounts?.accountNameStr,
    accountList: accounts?.accountList,
    billList: settled?.billList,
    hjhx: account && (settled?.hjhx ?? "0"),
    bcys: account && (settled?.bcys ?? "0"),
    hxMethod: settled?.hxMethod,
    cate: bothSides?.cate,
    billOutList: bothSides?.billOutList,
    billInList: bothSides?.billInList,
  };
}
