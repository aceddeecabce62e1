/*
 * Compares the books with themselves: the same amount is fetched or computed in several ways, and
 * these must agree. `checkBooks` starts with the tables of the database, where stock is added up
 * and its costs replayed, then goes through the lists and totals that the server gives for stock,
 * debts, accounts and stored value, and ends with rows whose bill is not in force. A mismatch
 * fails through expect, mostly with a label or name that tells which book is off. `pictureOf`
 * checks nothing and returns data for a comparison before and after.
 */
import { expect } from "vitest";
import { revalue, toCoins } from "../server/books/cost";
import { openItemsSql } from "../server/books/openItems";
import { readSettings } from "../server/company";
import type { Db } from "../server/db/database";
import type { Ask } from "./client";

/**
 * Adds whole ten-thousandths, so that fractions do not drift: 0.1 and 0.2 become 1000 and 2000,
 * and 3000 gives 0.3.
 */
const sum = (rows: object[], name: string) =>
  rows.reduce((total, row) => total + Math.round(Number((row as Record<string, string>)[name]) * 10_000), 0) / 10_000;

async function checkArrears(ask: Ask, side: "customer" | "supplier") {
  // Customers and suppliers keep the same kind of books under other names: first the module of
  // open bills, then that of advances, the path of the total and its field.
  const [bills, advances, arrears, total] =
    side === "customer"
      ? ["gather", "hx_yus", "/receivable_arrears/count", "totalArrears"]
      : ["payment", "hx_yuf", "/pay_arrears/count", "totalArrears"];
  const open = async (module: string) => {
    const { info, count } = await ask("/finance_log/lists", { module, limit: 1000 });
    // Fails if the limit has cut rows off, for the sum would then be too small without a sign of
    // it.
    expect(count).toBe((info as object[]).length);
    return sum(info as object[], "surplus");
  };
  const owed = Number(((await ask(arrears)).info as Record<string, string>)[total]);
  // Advances lower a debt: open bills of 100 with an unused advance of 30 must show as arrears of
  // 70.
  expect((await open(bills)) - (await open(advances)), `arrears of ${side}s`).toBeCloseTo(owed, 4);
}

/** What a list says somebody owes is what his last bill left, and what the figures of his detail come to. */
async function checkLedgers(ask: Ask, side: "customer" | "supplier") {
  const [module, back] = side === "customer" ? ["receivable_arrears", "back_arrears"] : ["pay_arrears", "pay_arrears"];
  // The newest are those that a story has just dealt with.
  const { info: partners } = await ask(`/${module}/lists`, { limit: 2 });
  for (const { id, name, arrears } of partners as { id: number; name: string; arrears: string }[]) {
    // With a limit of 1 the flow gives one row, whose balance after the bill must be the very text
    // that the list shows.
    const { info: rows } = await ask(`/${module}/flowNew`, { [side]: id, limit: 1 });
    expect(rows, name).toMatchObject([{ dqqk: arrears }]);
    const { info } = await ask(`/${module}/detail`, { id, cycleId: "all" });
    const figures = info as Record<string, string>;
    const more = Number(figures.begin_arrears) + Number(figures.increase_arrears);
    // What was owed at the start and what was added, less payments and discounts: 100 + 50 - 30 -
    // 5 must show as 115.
    expect(more - Number(figures[back!]) - Number(figures.discount), name).toBeCloseTo(Number(arrears), 4);
  }
}

async function checkAccounts(ask: Ask) {
  const { info: accounts } = await ask("/account/lists", { limit: 1000 });
  for (const { id, name, balance } of accounts as { id: number; name: string; balance: string }[]) {
    const { info: count } = await ask("/account/count", { pid: id });
    expect(count, name).toMatchObject({ now: balance });
    const { info: rows } = await ask("/account/infoLists", { pid: id, limit: 1000 });
    // A row's money has no sign; nod tells the direction, with "2" counted as coming in and "1" as
    // going out.
    const came = (rows as { set: { nod: string } }[]).filter((row) => row.set.nod === "2");
    const went = (rows as { set: { nod: string } }[]).filter((row) => row.set.nod === "1");
    expect(sum(came, "money") - sum(went, "money"), name).toBeCloseTo(Number(balance), 4);
  }
  const { info: log } = await ask("/log_finance/count");
  const { in_money, out_money } = log as Record<string, string>;
  // Money moved between two accounts changes neither side of this comparison, as long as the log
  // holds it as both in and out.
  const all = sum(accounts as object[], "balance");
  expect(Number(in_money) - Number(out_money), "the log of funds is all accounts").toBeCloseTo(all, 4);
}

async function checkStoredValue(ask: Ask) {
  const { info: customers } = await ask("/customer/lists", { limit: 1000 });
  const { info: rows } = await ask("/balance/lists", { limit: 1000 });
  // The amount may stand in either of two fields, so an empty text in the first leads to the
  // other; "0" is not empty and is taken. A row whose set is neither "1" nor "2" counts as
  // nothing.
  const moved = (rows as { set: string; inTotal: string; out_money: string }[]).map((row) => ({
    more: row.set === "1" ? row.inTotal || row.out_money : 0,
    less: row.set === "2" ? row.out_money || row.inTotal : 0,
  }));
  expect(sum(moved, "more") - sum(moved, "less"), "stored value").toBeCloseTo(sum(customers as object[], "balance"), 4);
}

function checkStock(db: Db) {
  const sums = "goods, attr, warehouse, batch, product_time";
  // Rows without amount and cost are left out, because the book's query below drops groups that
  // come to nothing; otherwise the two lists could not be equal.
  const stock = `SELECT ${sums}, amount, nums1, cost FROM stock WHERE amount <> 0 OR cost <> 0 ORDER BY ${sums}`;
  const before = db.all(stock);
  const rows = `SELECT ${sums}, decimal(sum(amount)) AS amount, decimal(sum(nums1)) AS nums1, decimal(sum(cost)) AS cost
    FROM book_stock GROUP BY ${sums} HAVING sum(amount) <> 0 OR sum(cost) <> 0 ORDER BY ${sums}`;
  expect(before, "stock is the sum of its book").toEqual(db.all(rows));
  // Batches are taken together here: a warehouse may hold no value in goods of which it has no
  // pieces.
  const empty = "SELECT goods FROM stock GROUP BY goods, attr, warehouse HAVING sum(amount) = 0 AND sum(cost) <> 0";
  expect(db.all(empty), "value without goods").toEqual([]);
  const items = db.all<{ goods: number; attr: string }>("SELECT DISTINCT goods, attr FROM book_stock");
  const round = toCoins(readSettings(db));
  // Works out the costs from the start again, which writes to the database. In sound books this
  // changes nothing, so the same query must give `before` once more.
  for (const { goods, attr } of items) revalue(db, goods, attr, 0, round);
  expect(db.all(stock), "costs are those of a whole replay").toEqual(before);
}

/** Money bills settle what their own partner has, and no more than it is worth. */
function checkSettled(db: Db) {
  for (const partner of ["customer", "supplier"] as const) {
    // Finds three kinds of errors: a settled item that is not among the open items, one of another
    // partner, and one settled past zero. If 60 is settled on a bill of 50, it stands open at -10
    // and is listed; for negative items the signs are reversed.
    const wrong = db.all(
      `SELECT settlement.item, item.open, sum(settlement.amount) AS settled
       FROM settlement JOIN bill maker ON maker.id = settlement.bill
       LEFT JOIN ${openItemsSql(partner)} ON item.id = settlement.item
       WHERE settlement.partner = '${partner}' AND maker.approved = 1 GROUP BY settlement.item
       HAVING item.id IS NULL OR max(item.party <> maker.${partner})
         OR iif(sum(settlement.amount) > 0, item.open < 0, item.open > 0)`,
    );
    expect(wrong, `bills of a ${partner} that are settled beyond their worth`).toEqual([]);
  }
}

/** What must hold after every story, whatever was done. */
export async function checkBooks(db: Db, ask: Ask) {
  checkStock(db);
  checkSettled(db);
  const { info: total } = await ask("/room/getTotal");
  // Costs are stored in ten-thousandths, so 125000 stands for 12.5.
  const { cost } = db.get<{ cost: number }>("SELECT sum(cost) / 10000.0 AS cost FROM stock")!;
  expect(Math.abs(Number((total as { stockMoney: string }).stockMoney) - cost)).toBeLessThan(0.01);
  // However finely the rows are split, by attribute or also by batch, they must come to the same
  // total.
  const splits: Record<string, number>[] = [{}, { openAttr: 1 }, { isBatch: 1, openAttr: 1 }];
  for (const split of splits) {
    const { info: rows } = await ask("/room/lists", { ...split, disZero: 1, limit: 1000 });
    const { stock, stockMoney } = total as Record<string, string>;
    expect(sum(rows as object[], "stock"), "rows of stock add up to its total").toBe(Number(stock));
    // Each row drops what is finer than a cent.
    const lost = Number(stockMoney) - sum(rows as object[], "stockMoney");
    // Each row may lose up to a cent, so three rows may differ by less than 0.03; an empty list is
    // treated like one row.
    expect(Math.abs(lost)).toBeLessThan(0.01 * Math.max((rows as object[]).length, 1));
  }
  await checkArrears(ask, "customer");
  await checkArrears(ask, "supplier");
  await checkLedgers(ask, "customer");
  await checkLedgers(ask, "supplier");
  await checkAccounts(ask);
  await checkStoredValue(ask);
  for (const book of ["customer", "supplier", "account", "stored", "points", "stock", "serial"]) {
    // The kind is matched as well as the id. A row whose bill is gone finds nothing, which ifnull
    // turns into not approved, so it is reported too; rows that name no bill are exempt.
    const stray = `SELECT book.bill FROM book_${book} book LEFT JOIN bill ON bill.id = book.bill AND bill.kind = book.module
      WHERE book.bill IS NOT NULL AND ifnull(bill.approved, 0) = 0`;
    expect(db.all(stray), `rows of bills not in force in the book of ${book}`).toEqual([]);
  }
}

/** All that a person sees of the books; the same again after what must change nothing. */
export async function pictureOf(db: Db, ask: Ask) {
  const paths = ["/room/getTotal", "/profit_by_goods/count", "/receivable_arrears/count", "/pay_arrears/count"];
  const lists = ["/sale/lists", "/account/lists", "/customer/lists"];
  // The results keep the order of the paths, whichever answer comes first, so two pictures can be
  // compared directly.
  const shown = await Promise.all([...paths, ...lists].map((path) => ask(path, { limit: 1000 })));
  const stock = "SELECT goods, attr, warehouse, amount, cost FROM stock WHERE amount <> 0 OR cost <> 0";
  return {
    shown,
    stock: db.all(stock),
    costs: db.all("SELECT bill, line, amount, cost FROM book_stock ORDER BY place, bill, line, amount"),
  };
}
