import { mul } from "../../contract/decimal";
import type { BillRow, LineRow } from "../bills/bill";
import { unbook } from "../bills/booking";
import type { SavedKind } from "../bills/save";
import { Change } from "../books/change";
import type { Fields } from "../calls/call";
import { now } from "../calls/fields";
import type { User } from "../calls/users";
import type { Db } from "../db/database";
import { days } from "./days";

/** Makes a bill of that time; the number comes by itself. */
export type SaveDemo = (kind: SavedKind, time: string, fields: Fields) => void;

/** What happens beside plain buying and selling, so that every list and report has something to tell. */
export function makeDemoDealings(db: Db, owner: User, save: SaveDemo) {
  const last = (kind: SavedKind, skip = 0) =>
    db.get<BillRow>("SELECT * FROM bill WHERE kind = ? ORDER BY id DESC LIMIT 1 OFFSET ?", kind, skip)!;
  const linesOf = (bill: BillRow) => db.all<LineRow>("SELECT * FROM bill_line WHERE bill = ? ORDER BY place", bill.id);
  const row = ({ goods, attr, unit, warehouse, price }: LineRow, nums: number, more: object = {}) => {
    const line = { goods, attr: attr || -1, unit, warehouse, price, discountprice: price, nums };
    return { ...line, total: mul(price, nums), ...more };
  };
  const people = ({ customer, supplier, salesman, account, warehouse }: BillRow): Fields => ({
    customer: String(customer ?? ""),
    supplier: String(supplier ?? ""),
    salesman: String(salesman ?? ""),
    account: String(account),
    warehouse: String(warehouse),
  });
  /** So many minutes ago, but not before today began. */
  const ago = (minutes: number) => {
    const midnight = new Date().setHours(0, 0, 0, 0);
    return now(new Date(Math.max(midnight, Date.now() - minutes * 60_000)));
  };

  // One piece comes back from each of three sales, and one from a purchase.
  for (const [skip, day] of [
    [4, 1],
    [9, 3],
    [17, 5],
  ] as const) {
    const sale = last("sale", skip);
    const tab = JSON.stringify([row(linesOf(sale)[0]!, 1)]);
    save("reSale", days(day), { ...people(sale), tab, sale_id: String(sale.id), priceType: String(sale.price_type) });
  }
  const bought = last("purchase");
  const back = JSON.stringify([row(linesOf(bought)[0]!, 2)]);
  save("rePurchase", days(1), { ...people(bought), tab: back, purchase_id: String(bought.id), data: "外包装破损" });

  // Delivered with a gift, and with what the delivery cost.
  const { type } = db.get<{ type: number }>("SELECT id AS type FROM costtype WHERE name = '送货运费'")!;
  for (const skip of [6, 12]) {
    const sale = last("sale", skip);
    const [first] = linesOf(sale);
    const gift = row(first!, 1, { price: 0, discountprice: 0, total: 0, zp: "1" });
    const other_cost = JSON.stringify([{ type, account: sale.account, money: 12, data: "" }]);
    save("sale", days(2), { ...people(sale), tab: JSON.stringify([row(first!, 6), gift]), other_cost });
  }

  // Orders of both sides: not delivered, in part, whole, stopped, and one that nobody has approved yet.
  for (const [order, delivered, source] of [
    ["sor", "sale", last("sale", 3)],
    ["bor", "purchase", last("purchase", 1)],
  ] as const) {
    const lines = linesOf(source);
    const taken = [0, 4, 10, 0, 0];
    taken.forEach((nums, index) => {
      const deposit = index ? "0" : "50";
      save(order, days(4 - (index % 3)), {
        ...people(source),
        tab: JSON.stringify(lines.map((line) => row(line, 10))),
        deposit,
        data: ["", "周五前送到"][index % 2],
      });
      const made = last(order);
      const tab = JSON.stringify(lines.map((line) => row(line, nums)));
      if (nums) save(delivered, days(1), { ...people(source), tab, source: String(made.id) });
      if (index === 3) db.update("bill", made.id, { is_stop: 1, state: 2 });
      if (index === 4) takeBack(db, made);
    });
  }

  // Today, so far: paid at the counter, delivered on account, and one that waits for approval.
  [95, 40, 12].forEach((minutes, index) => {
    const sale = last("sale", index * 2 + 11);
    const lines = linesOf(sale).map((line) => row(line, 2));
    const total = lines.reduce((sum, line) => sum + line.total, 0);
    const money = index === 1 ? "0" : total.toFixed(2);
    save("sale", ago(minutes), { ...people(sale), tab: JSON.stringify(lines), money, user: String(owner.id) });
    if (index === 2) takeBack(db, last("sale"));
  });
}

/** Leaves a bill as a draft. */
function takeBack(db: Db, bill: BillRow) {
  const change = new Change(db);
  unbook(db, change, bill);
  change.judge();
}
