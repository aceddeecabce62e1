import type { BillKind } from "@contract/bills";
import type { ListedBill } from "@contract/replies/listedBills";
import type { RightCode } from "@contract/rights";
import type { Address } from "@/config/pages";
import type { QueryValues } from "@/platform/screens";
import { checkRoot } from "@/trait/auth";
import { jump } from "@/trait/navigation";
import { isCanPurchasePrint } from "@/trait/logic/global";
import { getStorageSync } from "@/trait/storage";
import { isApproved } from "./row";

/** What an order is turned into, and what tells of it. */
export const deliveries = {
  sor: {
    name: "转销售",
    root: "sale_add",
    logRoot: "sale_form",
    to: (id: string | number) => ["/pagesSale/sale/sale", { id, bySor: 1 }],
  },
  bor: {
    name: "转进货",
    root: "purchase_add",
    logRoot: "purchase_add",
    to: (id: string | number) => ["/pagesRoom/purchase/purchase", { id, byBor: 1 }],
  },
} as const satisfies Partial<Record<BillKind, Omit<Step, "when"> & { logRoot: RightCode }>>;

interface Step {
  name: string;
  root?: RightCode;
  when: (row: ListedBill) => boolean;
  to: (id: string | number) => [Address, QueryValues];
}

/** Nothing is owed before the bill is approved: a receipt for it could not be saved. */
const isOwed = (row: ListedBill) => isApproved(row) && (row.billtype?.nod === 0 || row.billtype?.nod === 1);
/** A delivered order has nothing left to convert. */
const isConvertible = (row: ListedBill) => isApproved(row) && row.state !== 2;

const print = (module: BillKind, when = isApproved): Step => ({
  name: "打印",
  when,
  to: (id) => {
    const isCompatible = module !== "sale" && getStorageSync("printMode") === "jr";
    return [isCompatible ? "/pagesBase/print/connect" : "/pagesBase/print/new", { module, id }];
  },
});

function ofOrder(kind: "sor" | "bor"): Step[] {
  const { name, root, logRoot, to } = deliveries[kind];
  return [
    { name, root, when: isConvertible, to: (id) => [...to(id)] },
    { name: `${name}记录`, root: logRoot, when: isApproved, to: (id) => [`/pagesOther/${kind}/changeLog`, { id }] },
  ];
}

/** What the kinds offer for a listed bill beside 编辑 and 删除. */
const steps: Partial<Record<BillKind, Step[]>> = {
  sale: [
    {
      name: "收款",
      root: "gather_add",
      when: isOwed,
      to: (saleId) => ["/pagesFinance/gather/gatherQuick", { saleId }],
    },
    print("sale"),
  ],
  reSale: [print("reSale")],
  purchase: [
    {
      name: "付款",
      root: "payment_add",
      when: isOwed,
      to: (purchaseId) => ["/pagesFinance/payment/paymentQuick", { purchaseId }],
    },
    print("purchase", (row) => isApproved(row) && isCanPurchasePrint()),
  ],
  sor: ofOrder("sor"),
  bor: ofOrder("bor"),
};

export const stepsFor = (kind: BillKind, row: ListedBill) =>
  (steps[kind] ?? [])
    .filter(({ root, when }) => when(row) && (!root || checkRoot(root)))
    .map(({ name, to }) => ({ name, run: () => void jump("nt", ...to(row.id)) }));
