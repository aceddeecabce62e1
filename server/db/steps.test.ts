/*
 * Checks that data left by an older program is brought up to date when the present one opens it.
 * `openFrom` builds a file with the first steps alone, fills it with rows of that time and hands
 * it to `Db`, whose constructor climbs the remaining steps. The tests then read through the
 * program's own functions, so they check what a user would see and not just what the tables hold.
 * Each test has a folder of its own.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DatabaseSync } from "@photostructure/sqlite";
import { afterEach, beforeEach, expect, test } from "vitest";
import { linesOf } from "../bills/bill";
import { showLine } from "../bills/load";
import { nobody } from "../calls/users";
import { findGoods } from "../goods/store";
import { pictureHead, receiptHead, templateHead } from "../letterheads";
import { Db } from "./database";

const files = import.meta.glob<string>("./steps/*.sql", { query: "?raw", import: "default", eager: true });
/**
 * Sorting by path gives the order in which the steps build on each other, so file names must sort
 * in that order.
 */
const steps = Object.keys(files)
  .sort()
  .map((file) => files[file]!);

let folder: string;
beforeEach(() => {
  // A real file is needed: one connection writes it and another opens it, which a database in
  // memory would not allow.
  folder = mkdtempSync(join(tmpdir(), "steps-"));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/** Opens with the present program what an older one left after so many steps. */
function openFrom(step: number, rows: string): Db {
  const file = join(folder, "data.sqlite");
  const old = new DatabaseSync(file);
  // A bare connection lacks the SQL functions that `Db` registers, so this one must be there
  // before a step can call it. Plain text will do for these rows.
  old.function("sound", String);
  // The rows must fit the tables as they stood after that step, so they go in before any later
  // one. The version records how many steps are done: with 25, the first 25 files have run.
  for (const sql of [...steps.slice(0, step), rows, `PRAGMA user_version = ${step}`]) old.exec(sql);
  old.close();
  return new Db(file);
}

test("colours that were dropped once they were sold out are named again on their bills, and not for sale", () => {
  const db = openFrom(
    25,
    `INSERT INTO user (id, user, name, password) VALUES (1, 'a', '甲', '');
     INSERT INTO warehouse (id, name) VALUES (1, '仓库');
     INSERT INTO attribute (id, name) VALUES (1, '颜色'), (2, '尺码');
     INSERT INTO attr (id, pid, name) VALUES (11, 1, '白色'), (12, 1, '蓝色'), (21, 2, '大'), (22, 2, '小');
     INSERT INTO goods (id, name) VALUES (1, '杯'), (2, '衫'), (3, '碗'), (4, '伞');
     INSERT INTO goods_item (goods, item, name, place) VALUES (1, '11', '白色', 0), (2, '11_21', '白色|大', 0), (3, '11', '白色', 0);
     INSERT INTO goods_value (goods, value) VALUES (1, 11), (2, 11), (2, 21), (3, 11);
     INSERT INTO bill (id, kind, number, time, user) VALUES (1, 'sale', 'XSD1', '2026-03-05 10:00:00', 1);
     INSERT INTO bill_line (bill, place, goods, attr, nums, base) VALUES
       (1, 0, 1, '11', 10000, 10000), (1, 1, 1, '12', 10000, 10000), (1, 2, 2, '12_22', 10000, 10000),
       (1, 3, 3, '', 10000, 10000), (1, 4, 4, '', 10000, 10000), (1, 5, 1, '99', 10000, 10000);
     INSERT INTO book_stock (goods, attr, warehouse, amount, cost, total, time, type) VALUES
       (4, '12', 1, 10000, 10000, 10000, '2026-03-05 10:00:00', 1);`,
  );
  const offered = (goods: number) => findGoods(db, goods).items.map(({ name }) => name);
  // The value of the last line was deleted, too: nobody knows its name any more.
  const named = linesOf(db, 1).map((line) => showLine(db, line).attrStr);
  // The second line has '12', which no item of its goods lists, yet it reads "蓝色"; '12_22' gives
  // both names joined by a bar. Lines without a value stay empty, also for goods 4, whose stock
  // does have one.
  expect(named.slice(0, 5)).toEqual(["白色", "蓝色", "蓝色|小", "", ""]);
  // Naming the old colours must not put them on offer: goods 1 still has its one item, and goods 4
  // has none although colour 12 lies in its stock.
  expect([1, 2, 3, 4].map(offered)).toEqual([["白色"], ["白色|大"], ["白色"], []]);
  // What still lies in the books keeps its value from being deleted.
  expect(() => db.run("DELETE FROM attr WHERE id = 12")).toThrow("FOREIGN KEY");
  db.close();
});

test("a company that began as the demonstration no longer bears its name where nobody typed it", () => {
  const db = openFrom(
    26,
    `INSERT INTO merchant (id, name, "add") VALUES (1, '新风小店', '滨江路20号'), (2, '城东店', '东街1号'), (3, '城西店', '西街1号');
     INSERT INTO company (name, info) VALUES ('merchant_name', '恒兴日用百货'), ('merchant_tel', '8888888');
     INSERT INTO setting (name, info) VALUES ('company_name', '恒兴日用百货'), ('company_zy', '批发');
     INSERT INTO letterhead (merchant, name, "add", data) VALUES
       (1, '新风小店', '滨江路20号', '周日休息'), (2, '图上店', '', ''), (0, '总公司', '', ''),
       (3, '恒兴日用百货', '杭州市拱墅区祥园路28号', '周一休息');`,
  );
  const as = (merchant: number | null) => ({ db, user: { ...nobody, merchant } });
  // The telephone number stays although the demonstration's name beside it goes: it differs from
  // nothing that the shop has of its own.
  expect(receiptHead(as(1))).toEqual({ name: "新风小店", tel: "8888888", add: "滨江路20号" });
  // The name and address kept for shop 3 were the demonstration's, so its own appear instead; the
  // line about its closing day stays.
  expect(pictureHead(as(3))).toEqual({ name: "城西店", add: "西街1号", data: "周一休息" });
  expect(templateHead(as(1))).toMatchObject({ name: "新风小店" });
  db.run("UPDATE merchant SET name = '老店'");
  // The letterhead of shop 1 merely repeated the shop's name, so it now follows the renaming.
  expect(pictureHead(as(1))).toEqual({ name: "老店", add: "滨江路20号", data: "周日休息" });
  // This name differed from the shop's own, so it outlasts the renaming, and its empty address is
  // not filled from the shop.
  expect(pictureHead(as(2))).toEqual({ name: "图上店", add: "", data: "" });
  // A user without a shop gets the letterhead stored under merchant 0.
  expect(pictureHead(as(null))).toMatchObject({ name: "总公司" });
  db.close();
});
