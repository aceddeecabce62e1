/*
 * One table holds the wording and the chooser in which the two kinds differ, so that code for both
 * can look everything up by kind; `as const` keeps the literal keys usable as types.
 */
import { toCustomerChoose, toSupplierChoose } from "@/trait/chooserJump";

/** What receipts and payments call alike things. */
export const settleKinds = {
  gather: {
    partner: "customer",
    title: "客户",
    choose: toCustomerChoose,
    arrears: "应收欠款",
    words: { account: "收款账户", money: "本次实收", discount: "优惠金额" },
    rest: "本次预收",
    verb: "收款",
  },
  payment: {
    partner: "supplier",
    title: "供应商",
    choose: toSupplierChoose,
    arrears: "应付欠款",
    words: { account: "付款账户", money: "本次实付", discount: "优惠金额" },
    rest: "本次预付",
    verb: "付款",
  },
} as const;
export type SettleKind = keyof typeof settleKinds;
