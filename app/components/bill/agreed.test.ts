import type { SysCfg } from "@contract/sysCfg";
import { expect, test, vi } from "vitest";
import { loadDeposit, payNoneOrAll, setBalance, setDeposit, setDk, setMoney } from "../../trait/logic/form";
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
  "all or nothing by one tap": story(sale, ({ given }) => payNoneOrAll(given)),
  "a typed refund": story(purchaseReturn, ({ refund }) => void (refund.money = 5)),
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
