import type { GoodsBill } from "@contract/replies/loadedBills";
import { expect, test } from "vitest";
import { discountFields } from "./discount";
import { startMoney, workOut, type DueGiven } from "./due";
import {
  loadDeposit,
  loadMoney,
  loadTaken,
  payNoneOrAll,
  renewBalance,
  setAutoBalance,
  setAutoComplete,
  setBalance,
  setCost,
  setDeposit,
  setDiscount,
  setDk,
  setMoney,
  setPrices,
  setSums,
} from "./money";

const sale = (total: number, start: Partial<DueGiven> = {}) => {
  const m = { ...startMoney("本单应收"), ...start };
  setSums(m, total);
  return m;
};
/** All amounts as the screen tells them. */
const told = (m: DueGiven) => ({ ...discountFields(m), ...workOut(m) });

test.each([
  [
    "rate",
    99.99,
    (m: DueGiven) => setDiscount(m, "discount_rate", 33),
    { discount: 32.99, discount_val: 67, actual: 32.99 },
  ],
  [
    "amount",
    200,
    (m: DueGiven) => setDiscount(m, "discount_val", 15),
    { discount: 185, discount_rate: 92.5, actual: 185 },
  ],
  [
    "total",
    200,
    (m: DueGiven) => setDiscount(m, "discount", 180),
    { discount_rate: 90, discount_val: 20, actual: 180 },
  ],
  ["rate of nothing", 0, (m: DueGiven) => setDiscount(m, "discount_rate", 50), { discount: 0, actual: 0 }],
])("discount by %s", (_, total, type, result) => {
  const m = sale(total);
  type(m);
  expect(told(m)).toMatchObject(result);
});

test("a late event of the rate does not overrule a typed total", () => {
  const m = sale(200, { discountChangeFlag: "discount" });
  setDiscount(m, "discount", 150);
  setDiscount(m, "discount_rate", 100);
  expect(told(m)).toMatchObject({ discount: 150, actual: 150 });
});

test("new lines start from their full total, whatever rate was typed", () => {
  const m = sale(200);
  setDiscount(m, "discount_rate", 90);
  setSums(m, 300);
  expect(told(m)).toMatchObject({ discount: 300, discount_rate: 100, discount_val: 0, actual: 300 });
});

test("an agreed total survives that its fields are only touched", () => {
  const m = sale(111_111);
  setDiscount(m, "discount", 99_999);
  setDiscount(m, "discount_rate", String(told(m).discount_rate));
  setDiscount(m, "discount_val", String(told(m).discount_val));
  expect(told(m)).toMatchObject({ discount: 99_999, actual: 99_999 });
});

test.each<[string, (m: DueGiven) => unknown]>([
  ["all taken with one tap", payNoneOrAll],
  ["all typed", (m) => setMoney(m, 100)],
])("%s is all again after a slip on the quantity; goods that are added are still open", (_, pay) => {
  const m = sale(100);
  pay(m);
  setSums(m, 50);
  expect(told(m).money).toBe(50);
  setSums(m, 100);
  expect(told(m).money).toBe(100);
  setSums(m, 130);
  expect(told(m).money).toBe(100);
});

test("a slip on the quantity is put right also when the customer's stored value comes meanwhile, and is not taken", () => {
  const m = sale(100, { isCz: true });
  payNoneOrAll(m);
  setSums(m, 50);
  setBalance(m, 100);
  setSums(m, 100);
  expect(told(m).money).toBe(100);
});

test("what is received follows the due, or is typed and stays within it", () => {
  const auto = sale(50, { isAutoComplete: true });
  expect(told(auto).money).toBe(50);
  payNoneOrAll(auto);
  expect(told(auto).money).toBe(0);

  const typed = sale(50);
  expect(setMoney(typed, 80)).toBe("本次付款不可超过:50");
  expect(told(typed).money).toBe(50);
  expect(setSums(typed, 30)).toBe("本次付款不可超过:30");
  expect(told(typed).money).toBe(30);
  expect(setMoney(typed, "")).toBeUndefined();
});

test("an order's deposit is taken as far as it and the due reach", () => {
  const m = sale(30, { depositSup: 20 });
  expect(setDeposit(m, 60)).toBe("扣除定金不可超过:20");
  expect(told(m)).toMatchObject({ deposit: 20, totalSum: 10 });
  expect(setSums(m, 12)).toBe("扣除定金不可超过本单应收");
  expect(told(m)).toMatchObject({ deposit: 12, totalSum: 0 });
  expect(setDeposit(m, 15)).toBe("扣除定金不可超过本单应收");
});

test("what an order gave comes back with the due, until another deposit is typed", () => {
  const m = sale(120, { depositSup: 120, depositFree: 120, isDepositFree: true });
  expect(setSums(m, 108)).toBeUndefined();
  expect(told(m)).toMatchObject({ deposit: 108, totalSum: 0 });
  setSums(m, 130);
  expect(told(m)).toMatchObject({ deposit: 120, totalSum: 10 });
  setDeposit(m, 50);
  expect(setSums(m, 40)).toBe("扣除定金不可超过本单应收");
  setSums(m, 130);
  expect(told(m)).toMatchObject({ deposit: 50, totalSum: 80 });
});

test.each([
  ["all that its due allowed", 40, 120, [30, 40, 130], [30, 40, 120]],
  ["all that was left", 20, 20, [10, 40, 130], [10, 20, 20]],
  ["what somebody typed", 15, 120, [30, 130], [15, 15]],
  ["nothing", 0, 120, [30, 130], [0, 0]],
  ["all that others who wait leave", 35, 120, [30, 130], [30, 35], 35],
])("a loaded bill that took %s of its order's deposit", (_, deposit, depositSup, dues, taken, depositFree?: number) => {
  const m = sale(40);
  loadDeposit(m, deposit, depositSup, depositFree);
  expect(
    dues.map((due) => {
      setSums(m, due);
      return told(m).deposit;
    }),
  ).toEqual(taken);
});

test("a saved bill keeps its deposit when its lines change, though none of the order's is left", () => {
  const m = sale(50);
  loadDeposit(m, 20, 0);
  expect(setSums(m, 80)).toBeUndefined();
  expect(told(m)).toMatchObject({ deposit: 20, totalSum: 60 });
});

test("an amount that is typed digit by digit leaves what was received and taken from the deposit", () => {
  const m = sale(200, { depositSup: 20 });
  setDeposit(m, 20);
  setMoney(m, 100);
  for (const typed of ["1", "15", "150"]) setDiscount(m, "discount", typed);
  expect(told(m)).toMatchObject({ deposit: 20, money: 100, totalSum: 130 });
  setDiscount(m, "discount", 90);
  expect(told(m)).toMatchObject({ deposit: 20, money: 70 });
});

test.each<[string, (m: DueGiven) => unknown, number]>([
  ["more goods are added", (m) => setSums(m, 207), 207],
  ["other costs are typed", (m) => setCost(m, 50), 100],
  ["the discount is typed as a rate", (m) => setDiscount(m, "discount_rate", 100), 138],
  ["another payment was typed", (m) => [setMoney(m, 1), setMoney(m, 0), setDiscount(m, "discount", 138)], 138],
])("a payment and a deposit that fell with the due stay there when %s", (_, change, actual) => {
  const m = sale(138, { depositSup: 60 });
  setDeposit(m, 60);
  setMoney(m, 78);
  for (const typed of ["5", "50"]) setDiscount(m, "discount", typed);
  expect(told(m)).toMatchObject({ deposit: 50, money: 0 });
  change(m);
  expect(told(m)).toMatchObject({ actual, deposit: 50, money: 0 });
});

/** Each field reports what it shows, as if it had been tapped. */
function touchAll(m: DueGiven) {
  const { discount, deposit } = told(m);
  setDiscount(m, "discount", discount);
  setCost(m, m.cost);
  setDeposit(m, deposit);
}
const stored = { class: { total: 150, discount: 150, cost: 0, deposit: 0, money: "150.00" }, chooseList: [] };

test.each<[string, (m: DueGiven) => unknown, Partial<ReturnType<typeof told>>]>([
  ["all paid by one tap", (m) => payNoneOrAll(m), { money: 140 }],
  ["all paid another day", (m) => loadMoney(m, stored as unknown as GoodsBill, false), { money: 140 }],
  ["a deposit and the rest", (m) => [setDeposit(m, 60), setMoney(m, 90)], { deposit: 60, money: 80 }],
  ["a deposit that nobody typed", (m) => loadDeposit(m, 60, 60), { deposit: 60, money: 0 }],
])("%s falls with a wrong amount, and comes back when that is put right after a look at others", (_, enter, result) => {
  const m = sale(150, { depositSup: 60 });
  enter(m);
  for (const typed of ["1", "14"]) setDiscount(m, "discount", typed);
  expect(Number(told(m).deposit) + Number(told(m).money)).toBe(14);
  touchAll(m);
  for (const typed of ["1", "14", "140"]) setDiscount(m, "discount", typed);
  expect(told(m)).toMatchObject(result);
});

test("what was typed beside a due is there again with that due, also where all counts as paid by itself", () => {
  const m = sale(150, { isCz: true, autoBalance: true, isAutoComplete: true });
  setBalance(m, 50);
  setDk(m, 10);
  setMoney(m, 30);
  setCost(m, 5);
  expect(told(m)).toMatchObject({ dk: 50, money: 105 });
  setCost(m, "");
  expect(told(m)).toMatchObject({ dk: 10, money: 30 });
  setCost(m, 5);
  setBalance(m, 8); // another customer
  setCost(m, "");
  expect(told(m)).toMatchObject({ dk: 8, money: 142 });
});

test("a payment outlives a due below 0, whichever amount puts that right", () => {
  const m = sale(50);
  setMoney(m, 50);
  for (const typed of ["-", "-6", "-60"]) setCost(m, typed);
  expect(told(m)).toMatchObject({ actual: -10, money: 0 });
  setDiscount(m, "discount", 100);
  expect(told(m)).toMatchObject({ actual: 40, money: 40 });
  setDiscount(m, "discount", 120);
  expect(told(m)).toMatchObject({ actual: 60, money: 50 });
});

test("a reply that comes while the due is typed leaves the payment alone", () => {
  const m = sale(138, { isCz: true });
  setMoney(m, 138);
  setDiscount(m, "discount", 1);
  setBalance(m, 60);
  setDiscount(m, "discount", 100);
  expect(told(m)).toMatchObject({ actual: 100, money: 100 });
});

test("a payment that fell stays there when the customer's stored value is no longer taken", () => {
  const m = sale(138, { isCz: true, autoBalance: true });
  setBalance(m, 10);
  setMoney(m, 128);
  setDiscount(m, "discount", 100);
  setAutoBalance(m, false);
  expect(told(m)).toMatchObject({ actual: 100, money: 90 });
});

test("stored value is taken only when the user wants it, and never more than there is", () => {
  const m = { ...startMoney("本单应收"), isCz: true, isAutoComplete: true };
  setBalance(m, 20);
  setSums(m, 50);
  expect(told(m)).toMatchObject({ dk: 20, balance: 0, money: 50 });
  setAutoBalance(m, true);
  expect(told(m).money).toBe(30);
  expect(setDk(m, 30)).toBe("抵扣金额不能超过客户余额");
  expect(setDk(m, 15)).toBeUndefined();
  expect(told(m)).toMatchObject({ dk: 15, balance: 5, money: 35 });
  setBalance(m, 10); // another customer
  expect(told(m)).toMatchObject({ dk: 10, balance: 0, money: 40 });
});

test("stored value pays no more than the deposit leaves", () => {
  const m = sale(50, { isCz: true, isAutoComplete: true, autoBalance: true, depositSup: 30 });
  setBalance(m, 100);
  setDeposit(m, 30);
  expect(told(m)).toMatchObject({ dk: 20, balance: 80, money: 0 });
});

test("a saved bill keeps its deduction within the due, whoever looks its customer up", () => {
  const m = sale(50, { isCz: true, isAutoComplete: true, autoBalance: true, isDkFree: false, dkSaved: 20 });
  setSums(m, 15);
  expect(told(m)).toMatchObject({ dk: 15, money: 0 });
  setSums(m, 50);
  expect(told(m)).toMatchObject({ dk: 20, money: 30 });
  for (const _ of [1, 2]) setBalance(m, 25);
  expect(told(m)).toMatchObject({ dk: 20, balance: 5 });
});

test("other costs are due, and points follow the due", () => {
  const m = sale(10, { integral: 2 });
  setCost(m, "0.5");
  expect(told(m)).toMatchObject({ actual: 10.5, integral_val: 21 });
});

test("a saved bill keeps its due and its points while it comes to the same, whatever places and points there are now", () => {
  const saved = { actual: "30.555", integral_val: "3" };
  const m = { ...startMoney("本单应收"), total: "30.555", discount: "30.555", saved, integral: 2 };
  expect(workOut(m)).toMatchObject(saved);
  setCost(m, "1");
  expect(workOut(m)).toMatchObject({ actual: 31.55, integral_val: 63.1 });
  setCost(m, "");
  expect(workOut(m)).toMatchObject(saved);
});

test("a saved bill shows what its customer has left, and keeps what it took from him", () => {
  const m = sale(50, { isCz: true });
  loadTaken(m, 20);
  m.balanceOr = 25;
  expect(told(m)).toMatchObject({ dk: 20, balance: 5 });
  setSums(m, 15);
  expect(told(m)).toMatchObject({ dk: 15, balance: 10 });
  setSums(m, 80);
  expect(told(m)).toMatchObject({ dk: 20, balance: 5 });
});

test.each([
  ["all that it covers", undefined, { dk: 30, balance: 0, money: 70 }],
  ["a typed part", 20, { dk: 20, balance: 10, money: 80 }],
  ["a typed part that is no longer there", 40, { dk: 30, balance: 0, money: 70 }],
])("a sale that is taken up again takes %s of what the customer has now", (_, typed, result) => {
  const m = sale(100, { isCz: true, autoBalance: true, isAutoComplete: true });
  setBalance(m, 50);
  if (typed) setDk(m, typed);
  renewBalance(m, 30);
  expect(told(m)).toMatchObject(result);
});

test("a saved sale takes no more than others have left of the stored value, whatever is added to it later", () => {
  const m = sale(300, { isCz: true });
  loadTaken(m, 250);
  expect(renewBalance(m, 320)).toBeUndefined();
  expect(told(m)).toMatchObject({ dk: 250, balance: 70 });
  expect(renewBalance(m, 70)).toBe("客户余额不足，抵扣金额改为:70");
  setSums(m, 400);
  expect(told(m)).toMatchObject({ dk: 70, balance: 0, leftToPay: 330 });
});

test("nothing is received below 0, whatever the due was in between", () => {
  const m = sale(30);
  setCost(m, -20);
  setSums(m, 10);
  expect(told(m)).toMatchObject({ actual: -10, money: 0 });
  setDeposit(m, 0);
  expect(told({ ...m, isAutoComplete: true })).toMatchObject({ deposit: 0, money: 0 });
  setSums(m, 40);
  expect(told(m)).toMatchObject({ actual: 20, totalSum: 20, money: 0 });
});

test.each<[string, Partial<DueGiven>, (m: DueGiven) => unknown, number]>([
  ["the customer's stored value is known, and not taken", {}, (m) => setBalance(m, 50), 10],
  ["stored value is taken for a part", { autoBalance: true }, (m) => setBalance(m, 5), 10],
  ["more goods are added", {}, (m) => setSums(m, 50), 50],
  ["the company's settings come late", { isAutoComplete: false }, (m) => setAutoComplete(m, true), 10],
  ["the company has switched the setting off", {}, (m) => setAutoComplete(m, false), 10],
])("10 typed of 33.33 where all counts as paid by itself, then %s", (_, start, change, money) => {
  const m = sale(33.33, { isCz: true, isAutoComplete: true, ...start });
  setMoney(m, 10);
  change(m);
  expect(told(m).money).toBe(money);
});

test.each<[string, (m: DueGiven) => unknown, [due: number, money: number, told?: string][]]>([
  [
    "a typed payment",
    (m) => setMoney(m, 100),
    [
      [90, 90, "本次付款不可超过:90"],
      [104, 100],
    ],
  ],
  [
    "all taken with one tap",
    payNoneOrAll,
    [
      [90, 90],
      [104, 104],
    ],
  ],
  ["all taken before more goods came", (m) => [setSums(m, 50), payNoneOrAll(m), setSums(m, 100)], [[104, 50]]],
])("%s, and the prices of another partner, then of the right one", (_, enter, changes) => {
  const m = sale(100);
  enter(m);
  for (const [due, money, message] of changes) {
    expect(setPrices(m, due)).toBe(message);
    expect(told(m)).toMatchObject({ actual: due, money });
  }
});

test("a typed payment comes back after a wrong customer whose stored value left no room for it", () => {
  for (const isAutoComplete of [true, false]) {
    const m = sale(100, { isCz: true, autoBalance: true, isAutoComplete });
    setMoney(m, 95);
    setBalance(m, 30);
    setPrices(m, 90);
    expect(told(m)).toMatchObject({ dk: 30, money: 60 });
    setBalance(m, 20);
    setPrices(m, 104);
    expect(told(m)).toMatchObject({ dk: 20, money: 84 });
    setBalance(m, 0);
    expect(told(m)).toMatchObject({ dk: 0, money: 95 });
  }
});

test("a typed deduction stays when the sale is taken up again, and for another type of sale", () => {
  const m = sale(100, { isCz: true, autoBalance: true });
  setBalance(m, 80);
  setDk(m, 10);
  renewBalance(m, 80);
  setPrices(m, 104);
  expect(told(m)).toMatchObject({ dk: 10, leftToPay: 94 });
});

test("an amount that is typed with one key stays, also where it is what stood there", () => {
  const m = sale(8);
  setDiscount(m, "discount", "8");
  setPrices(m, 10);
  expect(told(m)).toMatchObject({ actual: 8, discount_val: 2 });
});

test.each<[string, (m: DueGiven, typed: string) => unknown, string]>([
  ["the discounted total", (m, typed) => setDiscount(m, "discount", typed), "100"],
  ["the rate", (m, typed) => setDiscount(m, "discount_rate", typed), "100"],
  ["the payment", (m, typed) => setMoney(m, typed), "100"],
])("%s that is emptied and left has not been entered", (_, type, before) => {
  const m = sale(100, { isAutoComplete: true });
  for (const typed of ["9", "", before]) type(m, typed);
  setPrices(m, 104);
  expect(told(m)).toMatchObject({ actual: 104, money: 104 });
});

test("a typed payment beside a typed deduction stays when the sale is taken up again", () => {
  const m = sale(33.33, { isCz: true, isAutoComplete: true, autoBalance: true });
  setBalance(m, 50);
  setDk(m, 10);
  setMoney(m, 5);
  renewBalance(m, 50);
  expect(told(m)).toMatchObject({ dk: 10, money: 5 });
});

test("what counted as paid by itself does not once the company is known to have switched that off", () => {
  const added = sale(30, { isAutoComplete: true });
  const made = { ...startMoney("本单应收"), isAutoComplete: true };
  const header = { total: 30, discount: 30, cost: 0, deposit: 0, money: 0 };
  loadMoney(made, { class: header, chooseList: [] } as unknown as GoodsBill, true);
  for (const m of [added, made]) {
    expect(told(m).money).toBe(30);
    setAutoComplete(m, false);
    expect(told(m).money).toBe(0);
  }
});

test("nothing is told of an amount that stays on the screen as it was", () => {
  const m = sale(33.33, { isCz: true });
  setCost(m, 5);
  payNoneOrAll(m);
  setCost(m, 0);
  expect(told(m).money).toBe(33.33);
  expect(setBalance(m, 50)).toBeUndefined();
  expect(told(m).money).toBe(33.33);
});

test("a saved sale that takes no stored value any more leaves all of it to the customer who is picked", () => {
  const m = sale(50, { isCz: true, saved: { actual: 50, integral_val: 0 } });
  loadTaken(m, 20);
  setAutoBalance(m, false);
  setBalance(m, 25);
  expect(told(m)).toMatchObject({ dk: 20, balance: 25 });
});
