/*
 * Checks against a fresh in-memory database that bill numbers follow their rule, that each claimed
 * number and spent token blocks a second claim, and that upkeep clears old tokens. A refused save
 * must roll back both claims.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Db } from "./db/database";
import { freeNumber, nextNumber, takeNumber } from "./numbers";
import { tidy } from "./upkeep";

let db: Db;
beforeEach(() => {
  db = new Db(":memory:");
  db.insert("number_rule", { module: "XSD", name: "销售单", prefix: "XSD" });
});
afterEach(() => void vi.useRealTimers());

test("numbers follow the rule, skip what exists and come once", () => {
  const january = new Date(2026, 0, 5);
  // Claimed without nextNumber, so the counter still stands at 0: the first call gives 0001, the
  // second meets 0002 and goes on to 0003.
  takeNumber(db, "XSD", "XSD2026150002");
  const numbers = [1, 2].map(() => nextNumber(db, "XSD", january).number);
  expect(numbers).toEqual(["XSD2026150001", "XSD2026150003"]);
  // The lead is now just A, which has no count yet, so counting restarts at 01 behind one random
  // digit.
  db.run("UPDATE number_rule SET prefix = 'A', year = 0, month = 0, day = 0, rand = 1, len = 2");
  expect(nextNumber(db, "XSD").number).toMatch(/^A\d01$/);
  expect(() => nextNumber(db, "nothing")).toThrow("单据类型不存在");
});

test("a token passes one successful save", () => {
  const { number, new_token } = nextNumber(db, "XSD");
  const save = (isRefused: boolean) =>
    db.transaction(() => {
      takeNumber(db, "XSD", number, new_token);
      if (isRefused) throw new Error("refused");
    });
  expect(() => save(true)).toThrow("refused");
  save(false);
  expect(() => save(false)).toThrow("请勿重复提交");
  // Without a token the first check is skipped, so this refusal comes from the number itself.
  expect(() => takeNumber(db, "XSD", number)).toThrow("单号已存在");
  freeNumber(db, "XSD", number);
  takeNumber(db, "XSD", number);
});

test("a spent token is forgotten once no phone can still hold its form", () => {
  const DAY = 86_400_000;
  vi.useFakeTimers({ toFake: ["Date"] });
  takeNumber(db, "XSD", "XSD1", "spent");
  vi.setSystemTime(Date.now() + 45 * DAY); // open for a fortnight, then kept for a month
  tidy(db);
  expect(() => takeNumber(db, "XSD", "XSD2", "spent")).toThrow("请勿重复提交");
  // The clock is already faked, so this makes 90 days in all.
  vi.setSystemTime(Date.now() + 45 * DAY);
  tidy(db);
  expect(db.all("SELECT token FROM new_token_used")).toEqual([]);
});
