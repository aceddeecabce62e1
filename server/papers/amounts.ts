import { billFacts, type BillKind } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import type { BillHead, GoodsBillHead, MoneyBillHead, OtherBillHead } from "../../contract/replies/loadedBills";
import { goodsBillFacts } from "../bills/kinds";

type Amount = ReturnType<typeof exact>;
type Step = readonly [label: string, amount: Amount];
/** Whatever the head of a bill may tell: each kind fills what it has. */
export type Head = BillHead & Partial<Omit<GoodsBillHead & MoneyBillHead & OtherBillHead, keyof BillHead>>;
type AmountName = "discount" | "cost" | "actual" | "money" | "deposit" | "total_sum" | "balance";

const sides = {
  customer: { due: "本单应收", paid: "本次收款" },
  supplier: { due: "本单应付", paid: "本次付款" },
} as const;

/**
 * What follows the sum of a bill's lines, down to what stays open. Each amount comes about from those above it, so that
 * its reader can add them up; a step that changes nothing is left out.
 */
export function amountsOf(kind: BillKind, head: Head, lines: Amount): Step[] {
  const value = (field: AmountName) => exact(head[field]);
  const some = (label: string, amount: Amount): Step[] => (amount.eq(0) ? [] : [[label, amount]]);
  const discounted = () => (value("discount").eq(lines) ? [] : ([["折后金额", value("discount")]] as const));
  const actual = value("actual");
  const money = value("money");
  const deposit = value("deposit");

  switch (goodsBillFacts(kind)?.due) {
    case "worked": {
      const { due, paid } = sides[billFacts(kind).partner!];
      const total = value("total_sum");
      const balance = value("balance");
      return [
        ...discounted(),
        ...some("其他费用", value("cost")),
        ...some("扣除定金", deposit),
        [due, total],
        ...some("余额抵扣", balance),
        [paid, money],
        ...some("本单欠款", total.minus(balance).minus(money)),
      ];
    }
    case "ordered":
      return [
        ...discounted(),
        ...some("其他费用", value("cost")),
        ["总计金额", actual],
        ...(deposit.eq(0) ? [] : [["定金", deposit] as const, ["余款", actual.minus(deposit)] as const]),
      ];
    case "typed":
      return [
        ...some("优惠金额", lines.minus(actual)),
        ["本单应退", actual],
        ["本次退款", money],
        ...some("本单未退", actual.minus(money)),
      ];
    default:
      return [];
  }
}

/** What went through which account, and what was granted or given beside it. */
export function paymentsOf(kind: BillKind, head: Head): Step[] {
  const total = exact(head.total);
  if (!head.accountList) return head.accountinfo && !goodsBillFacts(kind) ? [[head.accountinfo.name, total]] : [];
  const discount = exact(head.discount);
  return [
    ...head.accountList.map(({ accountDis, money }) => [accountDis, exact(money)] as const),
    ...(discount.eq(0) ? [] : [[kind === "store" ? "赠送金额" : "优惠金额", discount] as const]),
    ["合计", total],
  ];
}
