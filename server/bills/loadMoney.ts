import type { MoneyBillKind } from "../../contract/bills";
import { moveTitles } from "../../contract/ledgers";
import { exact } from "../../contract/decimal";
import { advanceTypes, openItems, type OpenItem } from "../books/openItems";
import type { Db } from "../db/database";
import { named } from "../records/names";
import type { BillRow } from "./bill";
import { sumOf } from "./figures";
import { moneyBillFacts } from "./kinds";
import { showCommon } from "./load";
import { showOtherHead } from "./otherHead";
import { partnerOf, storedRows, type MoneyPosted } from "./money";

/** The rows that the bill settles, as if it had not settled them yet: so it can be saved again. */
function settledItems(db: Db, bill: BillRow) {
  const partner = partnerOf(bill);
  const items = new Map(openItems(db, partner, [["party = ?", bill[partner]]]).map((item) => [item.id, item]));
  return storedRows(db, bill.id).flatMap(({ item, amount }) => {
    const found = items.get(item);
    if (!found) return [];
    const open = bill.approved ? exact(found.open).plus(amount).toFixed() : found.open;
    const isAdvance = advanceTypes.includes(found.type);
    const hx_cur = exact(amount).times(isAdvance ? -1 : 1);
    return [{ isAdvance, row: { ...showItem({ ...found, open }, (value) => value), hx_cur: hx_cur.toFixed() } }];
  });
}

/** A bill with what it left when it was made, what was settled of it since, and what is open. */
export function showItem({ id, number, module, type, amount, open }: OpenItem, write: (value: string) => string) {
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
  const accountList = db.all<{ account: number; accountDis: string; money: string }>(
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

function showSettled(db: Db, kind: MoneyBillKind, bill: BillRow) {
  const items = settledItems(db, bill);
  const rows = items.map(({ row }) => row);
  if (moneyBillFacts(kind).settles === "both") {
    const side = (ofAdvances: boolean) => items.filter(({ isAdvance }) => isAdvance === ofAdvances);
    return {
      cate: categoryOf(bill),
      billOutList: side(true).map(({ row }) => row),
      billInList: side(false).map(({ row }) => row),
    };
  }
  const hjhx = sumOf(rows.map((row) => row.hx_cur));
  return {
    billList: rows,
    hjhx: hjhx.toFixed(),
    bcys: exact(bill.total).minus(hjhx).toFixed(),
    hxMethod: (JSON.parse(bill.posted) as MoneyPosted).hxMethod,
  };
}

export const showPartners = (db: Db, { customer, supplier }: BillRow) => ({
  customerinfo: named(db, "customer", customer),
  supplierinfo: named(db, "supplier", supplier),
});

export function loadMoneyBill(db: Db, kind: MoneyBillKind, bill: BillRow) {
  const { account, settles, isFor } = moneyBillFacts(kind);
  if (isFor) return { class: { ...showCommon(db, bill), ...showOtherHead(db, bill) }, shareStr: "" };
  return {
    class: {
      ...showCommon(db, bill),
      ...showPartners(db, bill),
      // The application takes amounts only from a bill without a category.
      ...(account && {
        ...showAccounts(db, bill.id),
        money: bill.money,
        discount: bill.discount,
        total: bill.total,
        hjhx: "0",
        bcys: "0",
      }),
      ...(settles && showSettled(db, kind, bill)),
    },
    shareStr: "",
  };
}
