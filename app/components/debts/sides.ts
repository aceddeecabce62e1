/*
 * Keeps one record per partner with the same keys, so that code can look up `sides[side]` and run
 * unchanged for both. A key missing on one side would no longer compile where the side may be
 * either. Some values are relied on elsewhere: `statementCard` cuts the first character off
 * `pages.quick`, which must stay a slash, and picks its picture by comparing `path` with
 * "/pay_arrears". `moneyQuery` builds its keys from the side's own name, so "customer" gives
 * `customerId` and `customerName` beside a plain `arrears`.
 */
import type { Partner } from "@contract/bills";
import { debtFields } from "@contract/debts";
import { moveCodes } from "@contract/ledgers";

/** What customers who owe, and suppliers who are owed, call alike things: words, addresses and codes. */
export const sides = {
  customer: {
    title: "客户",
    due: "应收",
    paid: "实收",
    takes: "本次收款",
    names: debtFields.customer,
    list: "应收欠款",
    detail: "客户欠款详情",
    back: "收回欠款",
    codes: {
      opening: moveCodes.openingCustomer,
      bill: moveCodes.sale,
      back: moveCodes.reSale,
      money: moveCodes.gather,
    },
    bills: { bill: "销售单", back: "销售退货单", money: "收款单" },
    path: "/receivable_arrears",
    pages: {
      detail: "/pagesFinance/receivableArrears/detail",
      flow: "/pagesFinance/receivableArrears/flow",
      quick: "/pagesFinance/receivableArrears/quick",
      record: "/pagesSale/customer/customer",
      money: "/pagesFinance/gather/gather",
    },
    pays: "收款",
    exported: 1,
  },
  supplier: {
    title: "供应商",
    due: "应付",
    paid: "实付",
    takes: "本次付款",
    names: debtFields.supplier,
    list: "应付欠款",
    detail: "供应商欠款详情",
    back: "支付欠款",
    codes: {
      opening: moveCodes.openingSupplier,
      bill: moveCodes.purchase,
      back: moveCodes.rePurchase,
      money: moveCodes.payment,
    },
    bills: { bill: "进货单", back: "进货退货单", money: "付款单" },
    path: "/pay_arrears",
    pages: {
      detail: "/pagesFinance/payArrears/detail",
      flow: "/pagesFinance/payArrears/flow",
      quick: "/pagesFinance/payArrears/quick",
      record: "/pagesRoom/supplier/supplier",
      money: "/pagesFinance/payment/payment",
    },
    pays: "付款",
    exported: 2,
  },
} as const;

/**
 * Ids and amounts may come as text or as numbers, and go into the query unconverted.
 */
type Value = string | number;

/** A new receipt or payment for a partner, with what is open of him. */
export const moneyQuery = (side: Partner, { id, name, arrears }: { id: Value; name: string; arrears: Value }) => ({
  [`${side}Id`]: id,
  [`${side}Name`]: name,
  arrears,
});
