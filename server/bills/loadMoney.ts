import { exact } from "../../contract/decimal";
import { advanceTypes, openItems, type OpenItem } from "../books/openItems";
import { itemTypes } from "../books/itemTypes";
import type { Db } from "../db/database";
import { named } from "../records/names";
import type { BillRow } from "./bill";
import { sumOf } from "./figures";
import { moneyKinds, type MoneyBillKind } from "./kinds";
import { showCommon } from "./load";
import type { MoneyPosted } from "./money";

interface Settled {
  item: number;
  amount: string;
}

/** The rows that the bill settles, as if it had not settled them yet: so it can be saved again. */
function settledItems(db: Db, kind: MoneyBillKind, bill: BillRow) {
  const { partner } = moneyKinds[kind];
  const rows = db.all<Settled>("SELECT item, amount FROM settlement WHERE bill = ?", bill.id);
  const items = new Map(openItems(db, partner, [["party = ?", bill[partner]]]).map((item) => [item.id, item]));
  return rows.flatMap(({ item, amount }) => {
    const found = items.get(item);
    if (!found) return [];
    const open = bill.approved ? exact(found.open).plus(amount).toFixed() : found.open;
    return [{ ...showItem({ ...found, open }, (value) => value), hx_cur: amount }];
  });
}

/** A bill with what it left when it was made, what was settled of it since, and what is open. */
export function showItem({ id, number, module, type, amount, open }: OpenItem, write: (value: string) => string) {
  const isAdvance = advanceTypes.includes(type);
  const [made, left] = isAdvance ? [exact(amount).times(-1), exact(open).times(-1)] : [exact(amount), exact(open)];
  return {
    ...{ id, number, module, type: { nod: type, name: itemTypes[type] ?? "" } },
    ...{ increase: isAdvance ? "" : write(made.toFixed()), or: isAdvance ? write(made.toFixed()) : "" },
    ...{ hx: write(made.minus(left).toFixed()), surplus: write(left.toFixed()) },
  };
}

export function loadMoneyBill(db: Db, kind: MoneyBillKind, bill: BillRow) {
  const { partner } = moneyKinds[kind];
  const accounts = db.all<{ account: number; accountDis: string; money: string }>(
    `SELECT account, name AS accountDis, money FROM bill_account JOIN account ON account.id = account
     WHERE bill = ? ORDER BY place`,
    bill.id,
  );
  const billList = settledItems(db, kind, bill);
  const hjhx = sumOf(billList.map((row) => row.hx_cur));
  return {
    class: {
      ...showCommon(db, bill),
      [`${partner}info`]: named(db, partner, bill[partner]),
      accountIdStr: accounts.map(({ account }) => account).join(","),
      accountNameStr: accounts.map(({ accountDis }) => accountDis).join(","),
      accountList: accounts,
      billList,
      ...{ money: bill.money, discount: bill.discount, total: bill.total },
      ...{ hjhx: hjhx.toFixed(), bcys: exact(bill.total).minus(hjhx).toFixed() },
      hxMethod: (JSON.parse(bill.posted) as MoneyPosted).hxMethod,
    },
    shareStr: "",
  };
}
