/*
 * Fills the demo company with 24 days of purchases, sales and collected debts, ending yesterday. A
 * seeded generator makes the choices, and the `save` closure numbers each bill and passes it to
 * `saveBill`. All choices draw on one shared state, so an added, removed or reordered draw changes
 * everything after it. The two further generators run last and get the same `save`, since they
 * build on the bills made here.
 */
import { billKinds } from "../../contract/bills";
import { cut, exact, mul } from "../../contract/decimal";
import { saveBill } from "../bills/save";
import { now } from "../calls/fields";
import type { User } from "../calls/users";
import type { Db } from "../db/database";
import { nextNumber } from "../numbers";
import { makeDemoBackRoom } from "./backRoom";
import { DAYS } from "./days";
import { makeDemoDealings, type SaveDemo } from "./dealings";

/**
 * One stock row joined with the unit and prices of its goods. `attr` is an empty string for goods
 * without variants.
 */
interface Stocked {
  goods: number;
  attr: string;
  warehouse: number;
  unit: number;
  buy: string;
  sell: string;
  retail: string;
}

/** The same choices every time, so that a demonstration and a test find what they expect. */
export function chooser(seed: number) {
  // The seed must not be 0 or a multiple of 2147483647, or the state would stay 0 for good. The
  // product stays below 2^53, so the arithmetic is exact. Seed 7 gives 337897 first, and
  // `below(3)` then returns 1.
  let state = seed;
  const below = (most: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % most;
  };
  // `from` must not be empty: the remainder by 0 is NaN and the result undefined, in spite of the
  // `!`.
  return { below, of: <T>(from: readonly T[]): T => from[below(from.length)]! };
}

/** A few weeks of trade, through the same door as a user's own bills. */
export function makeDemoBills(db: Db, owner: User) {
  const { below, of } = chooser(7);
  const ids = (table: string) => db.all<{ id: number }>(`SELECT id FROM ${table} ORDER BY id`).map(({ id }) => id);
  const [customers, suppliers, accounts, users] = ["customer", "supplier", "account", "user"].map(ids) as [
    number[],
    number[],
    number[],
    number[],
  ];
  // The default customer stands for walk-in buyers and takes all the retail sales below.
  const walkIn = db.get<{ id: number }>("SELECT id FROM customer WHERE is_def = 1")!.id;
  // Batches and serial numbers are told by the people who handle the goods; here nobody does.
  const stock = db.all<Stocked>(
    `SELECT goods, attr, warehouse, unit, buy, sell, retail FROM stock JOIN goods ON goods.id = goods
     WHERE amount >= units(40) AND is_package = 0 AND goods NOT IN (SELECT goods FROM book_serial)
       AND goods NOT IN (SELECT goods FROM stock WHERE batch <> '')
     ORDER BY warehouse, goods, attr`,
  );

  // `fields` is spread last, so a caller can replace the common values, as the dealings do with
  // `user`. The draw for `user` happens even then.
  const save: SaveDemo = (kind, time, fields) => {
    const { serverModule, numberPrefix } = billKinds[kind];
    // With a "T" and no zone the text is read as local time, so the bill number is made for the
    // same day that the bill shows.
    const date = new Date(time.replace(" ", "T"));
    const { number, new_token } = nextNumber(db, numberPrefix, date);
    // Only the first two users by id enter bills, here the owner and the clerk.
    const common = { number, new_token, time, user: String(of(users.slice(0, 2))), method: "direct" };
    const call = { module: serverModule, verb: "save", user: owner, db, address: "" };
    saveBill({ ...call, fields: { ...common, ...fields } }, kind);
  };
  // Picks one warehouse and up to `count` different stock rows from it, since a bill's lines share
  // their warehouse here. Each line has 1 to `most` pieces.
  const linesOf = (count: number, column: "buy" | "sell" | "retail", most: number) => {
    const { warehouse } = of(stock);
    const first = below(stock.length);
    // Rotates the list to start at a random row. With 10 rows and `first` 7 the order is 7, 8, 9,
    // 0 to 6, so no row comes twice; the filter then keeps the chosen warehouse.
    const near = [...stock.slice(first), ...stock.slice(0, first)].filter((row) => row.warehouse === warehouse);
    const lines = near.slice(0, count).map(({ goods, attr, unit, ...prices }) => {
      const price = prices[column];
      const nums = 1 + below(most);
      // Goods without variants are sent with -1 in place of the empty `attr`.
      const line = { goods, attr: attr || -1, unit, warehouse, price, discountprice: price, nums };
      return { ...line, total: cut(mul(price, nums), 2) };
    });
    // Adds the already cut line totals with exact decimals, so the head matches the sum of its
    // lines.
    const total = lines.reduce((sum, line) => sum.plus(line.total), exact(0)).toFixed();
    return { tab: JSON.stringify(lines), total, warehouse: String(warehouse) };
  };

  const today = new Date();
  for (let day = 0; day < DAYS; day++) {
    // Can be zero or negative: on the 10th, day 0 gives -14. The Date constructor carries this
    // into the month before. The last day, 23, is yesterday.
    const date = today.getDate() - DAYS + day;
    const at = (hour: number) => now(new Date(today.getFullYear(), today.getMonth(), date, hour, below(60), below(60)));
    // Days 0, 4, 8, 12, 16 and 20 each bring a purchase of 3 to 6 lines.
    if (day % 4 === 0) {
      const { total, ...lines } = linesOf(3 + below(4), "buy", 60);
      // About two purchases in three stay wholly unpaid, which leaves debts for the back room to
      // settle.
      const money = below(3) ? "0" : total;
      save("purchase", at(9), { ...lines, supplier: String(of(suppliers)), account: String(of(accounts)), money });
    }
    // Three sales a day, at 10, 12 and 14 o'clock, about one in three of them retail.
    for (let hour = 10; hour < 16; hour += 2) {
      const isRetail = below(3) === 0;
      const { total, ...lines } = linesOf(1 + below(5), isRetail ? "retail" : "sell", isRetail ? 3 : 12);
      // About one in four sales that are not retail gets 5% off, cut to whole units: 187.4 becomes
      // 178.03 and then 178. For retail `below(4)` isn't called, so the number of draws differs
      // between the two.
      const discount = isRetail || below(4) ? total : String(cut(mul(total, 0.95), 0));
      const customer = isRetail ? walkIn : of(customers.filter((id) => id !== walkIn));
      // Retail is paid at once. Other sales are paid in full or not at all, about half each.
      const money = isRetail || below(2) ? discount : "0";
      const account = String(of(accounts));
      const priceType = isRetail ? "2" : "1";
      const seller = db.get<{ id: number | null }>("SELECT salesman AS id FROM customer WHERE id = ?", customer)?.id;
      // A customer without a salesman gives an empty string, not the text "null".
      const people = { customer: String(customer), salesman: String(seller ?? "") };
      save("sale", at(hour), { ...lines, ...people, account, discount, money, priceType });
    }
    // On days 4, 9, 14 and 19 the newest sale with a debt is collected in full.
    if (day % 5 === 4) {
      const owing = db.get<{ customer: number; debt: string }>(
        "SELECT customer, debt FROM bill WHERE kind = 'sale' AND debt > 0 ORDER BY id DESC LIMIT 1",
      );
      // Nothing is owed, so the day ends here. This is the last step of the loop, so nothing else
      // is skipped.
      if (!owing) continue;
      const account = String(of(accounts));
      const accountList = JSON.stringify([{ account, money: owing.debt }]);
      const customer = String(owing.customer);
      save("gather", at(17), { customer, account, accountList, money: owing.debt, hxMethod: "new", data: "上门收款" });
    }
  }
  // The dealings count back from the newest sales and purchases, so the daily loop must be
  // finished by now.
  makeDemoDealings(db, owner, save);
  makeDemoBackRoom(db, save);
}
