import { toCustomerChoose, toSupplierChoose } from "@/trait/chooserJump";
import { _act } from "@/trait/feedback";

/** What other income and other expenses call alike things. `type` is the kind of their types. */
export const otherKinds = {
  otGather: { party: "付款单位", account: "收入账户", type: "g", none: "总收入" },
  otPayment: { party: "收款单位", account: "支出账户", type: "p", none: "总支出" },
} as const;
export type OtherKind = keyof typeof otherKinds;

/** A party is a customer or a supplier; which of them comes with the pick. */
export const parties = [
  { key: "supplierChooseRet", orgtype: 2 },
  { key: "customerChooseRet", orgtype: 1 },
] as const;

export async function toPartyChoose() {
  const picked = await _act(["客户", "供应商"], [toCustomerChoose, toSupplierChoose]);
  picked?.value();
}
