import type { GoodsBill } from "@contract/replies/loadedBills";
import type { SysCfg } from "@contract/sysCfg";
import { expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { feedback } from "../../trait/feedback";
import { loadDeposit, payNoneOrAll, setBalance, setDeposit, setDk, setMoney } from "../../trait/logic/form";
import { setStorageSync } from "../../trait/storage";
import { useOrderMoney } from "../order/orderForm";
import type { BillSums } from "./billForm";
import { useBillMoney, type BillMoney } from "./billMoney";
import { useBillRefund } from "./billRefund";

// Nothing is reloaded here.
vi.mock(import("../../trait/drafts"), async (load) => ({
  ...(await load()),
  keepPart: <T extends object>(_: string, state: T) => state,
}));

const settingsOf = (paysByItself: boolean): SysCfg => {
  const value = paysByItself ? "1" : "0";
  return { auto_complete_sale: value, auto_complete_purchase: value };
};

/** Something is entered for goods of 33.33, and the save is tapped; then others for 10 arrive, unless told otherwise. */
function story<Sums extends BillSums>(
  open: () => Sums,
  enter: (bill: Sums) => void,
  arrive: (bill: Sums, paysByItself: boolean) => void = (bill) => bill.followLines(43.33, 10),
) {
  return (paysByItself: boolean) => {
    const bill = open();
    bill.follow(settingsOf(paysByItself));
    bill.followLines(33.33, 0);
    enter(bill);
    const seen = bill.agreed();
    arrive(bill, paysByItself);
    return { seen, stored: bill.agreed() };
  };
}
const sale = () => useBillMoney("sale");
const purchase = () => useBillMoney("purchase");
const saleReturn = () => useBillRefund("reSale");
const purchaseReturn = () => useBillRefund("rePurchase");

const nothing = () => {};
const switchSettings = (bill: BillSums, paysByItself: boolean) => bill.follow(settingsOf(!paysByItself));
function takeValue({ given }: BillMoney, balance: number) {
  Object.assign(given, { isCz: true, autoBalance: true });
  setBalance(given, balance);
}
function takeDeposit({ given }: BillMoney) {
  loadDeposit(given, 33.33, 100);
}

const amounts = { total: 33.33, discount: 33.33, cost: 0, actual: 33.33, deposit: 0, money: 33.33, integral_val: 0 };
const paidBill = { class: amounts, chooseList: [] } as unknown as GoodsBill;

const grows = {
  "a sale": story(sale, nothing),
  "a purchase": story(purchase, nothing),
  "an order": story(useOrderMoney, nothing),
  "a return": story(saleReturn, nothing),
  "stored value that is taken by itself": story(sale, (bill) => takeValue(bill, 50)),
  "a deposit that is taken by itself": story(sale, takeDeposit),
  "what is left beside a typed deposit": story(sale, (bill) => {
    takeDeposit(bill);
    setDeposit(bill.given, 5);
  }),
  "a stored sale on credit": story(sale, (bill) =>
    bill.load({ ...paidBill, class: { ...paidBill.class, money: "0" } }),
  ),
  "nothing but the settings": story(saleReturn, (bill) => bill.typeMoney(5), switchSettings),
};
const stops = {
  "stored value that nobody has seen": story(sale, nothing, (bill) => takeValue(bill, 50)),
  "a typed deduction": story(sale, (bill) => {
    takeValue(bill, 50);
    setDk(bill.given, 5);
  }),
  "a discounted total": story(sale, (bill) => bill.typeDiscount("discount", 30)),
  "a discount rate": story(purchase, (bill) => bill.typeDiscount("discount_rate", 90)),
  "the discount of an order": story(useOrderMoney, (bill) => bill.typeDiscount("discount_val", 3)),
  "a typed sum to give back": story(saleReturn, (bill) => bill.typeActual(30)),
  "a typed payment": story(purchase, ({ given }) => void setMoney(given, 5)),
  "a typed payment of all": story(sale, ({ given }) => void setMoney(given, 33.33)),
  "all or nothing by one tap": story(sale, ({ given }) => payNoneOrAll(given)),
  "a typed refund": story(purchaseReturn, (bill) => bill.typeMoney(5)),
  "what a stored sale was paid with": story(sale, (bill) => bill.load(paidBill)),
  "what a stored return gave back": story(saleReturn, (bill) => bill.load(paidBill)),
  "other settings for a sale": story(sale, nothing, switchSettings),
  "other settings for a purchase": story(purchase, nothing, switchSettings),
  "other settings for a return": story(saleReturn, nothing, switchSettings),
};

test.each(Object.entries(grows))("%s may grow while a save waits", (_, run) => {
  for (const { seen, stored } of [run(true), run(false)]) expect(stored).toEqual(seen);
});

test.each(Object.entries(stops))("%s: a save that waited stops once", (_, run) => {
  for (const { seen, stored } of [run(true), run(false)]) expect(stored).not.toEqual(seen);
});

const shown = () => feedback.toast?.title;
test.each([
  { hidden: [], told: "本次付款不可超过:10" },
  { hidden: [{ name: "sale_price" }], told: undefined },
])("a payment that no longer fits is told with its amount, or not at all: $told", ({ hidden, told }) => {
  setStorageSync("userType", 2);
  setStorageSync("rootList", hidden);
  feedback.toast = undefined;
  const bill = sale();
  bill.followLines(30);
  setMoney(bill.given, 30);
  bill.followLines(10);
  expect(bill.figures.value.money).toBe(10);
  expect(shown()).toBe(told);
});

test.each<[string, (bill: ReturnType<typeof saleReturn>) => unknown, number, string?]>([
  ["fewer goods come back", (bill) => bill.followLines(90), 30],
  ["they are worth less than that", (bill) => bill.followLines(20), 20, "本次退款不可超过:20"],
  [
    "and their quantity is put right",
    (bill) => [20, 100].forEach((due) => bill.followLines(due)),
    30,
    "本次退款不可超过:20",
  ],
  ["the due is typed as 20, and goods are added", (bill) => [bill.typeActual("20"), bill.followLines(110)], 20],
  ["the due is typed digit by digit", (bill) => ["8", "80"].forEach(bill.typeActual), 30],
  ["the due is typed as 20", (bill) => [bill.typeActual("20"), bill.leaveActual()], 20, "本次退款不可超过:20"],
  [
    "the same is typed for the refund, and the due is put right",
    (bill) => {
      bill.typeActual("20");
      bill.typeMoney(bill.refund.money);
      bill.typeActual("80");
    },
    20,
  ],
  ["the customer has to pay instead", (bill) => bill.typeActual(-5), 0],
  [
    "he paid a part of that, and goods for 90 come back",
    (bill) => [bill.typeActual(-50), bill.typeMoney(-20), bill.followLines(90)],
    0,
    "本次退款不可超过:0",
  ],
  ["he pays more than is due then", (bill) => [bill.typeActual(-50), bill.typeMoney(-50), bill.typeActual(-40)], -40],
])("of 100 due back 30 were typed; %s", async (_, change, money, told?: string) => {
  setStorageSync("rootList", []);
  for (const paysByItself of [true, false]) {
    feedback.toast = undefined;
    const bill = saleReturn();
    bill.follow(settingsOf(paysByItself));
    bill.followLines(100);
    bill.typeMoney(30);
    change(bill);
    await nextTick();
    expect(Number(bill.record().money)).toBe(money);
    expect(shown()).toBe(told);
  }
});
