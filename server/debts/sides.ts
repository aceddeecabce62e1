import type { Partner } from "../books/openItems";

/** What customers who owe, and suppliers who are owed, call alike things in their replies. */
export const sides = {
  customer: {
    right: "gather_form",
    partners: "totalCustomer",
    totalBack: "backArrears",
    back: "back_arrears",
    paid: "totalBack",
    settled: "sk",
    left: "ysqk",
  },
  supplier: {
    right: "payment_form",
    partners: "totalSupplier",
    totalBack: "payArrears",
    back: "pay_arrears",
    paid: "totalPay",
    settled: "fk",
    left: "yfqk",
  },
} as const satisfies Record<Partner, object>;
