import type { PageModule } from "@contract/bills";
import type { RightCode } from "@contract/rights";
import type { Address } from "@/config/pages";
import type { QueryValues } from "@/platform/screens";
import { checkRoot } from "@/trait/auth";
import { jump } from "@/trait/navigation";
import { isCanPurchasePrint } from "@/trait/logic/global";
import { getStorageSync } from "@/trait/storage";
import { isApproved, type BillRow } from "./row";

interface Step {
  name: string;
  root?: RightCode;
  when: (row: BillRow) => boolean;
  to: (id: BillRow["id"]) => [Address, QueryValues];
}

const isOwed = ({ billtype }: BillRow) => [0, 1].includes(Number(billtype?.nod ?? -1));
/** A delivered order has nothing left to convert. */
const isConvertible = (row: BillRow) => isApproved(row) && Number(row.state) !== 2;

const print = (module: PageModule, when = isApproved): Step => ({
  name: "打印",
  when,
  to: (id) => {
    const isCompatible = module !== "sale" && getStorageSync("printMode") === "jr";
    return [isCompatible ? "/pagesBase/print/connect" : "/pagesBase/print/new", { module, id }];
  },
});

/** What the kinds offer for a listed bill beside 编辑 and 删除. */
const steps: Partial<Record<PageModule, Step[]>> = {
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
  sor: [
    { name: "转销售", root: "sale_add", when: isConvertible, to: (id) => ["/pagesSale/sale/sale", { id, bySor: 1 }] },
    { name: "转销售记录", root: "sale_form", when: isApproved, to: (id) => ["/pagesOther/sor/changeLog", { id }] },
  ],
  bor: [
    {
      name: "转进货",
      root: "purchase_add",
      when: isConvertible,
      to: (id) => ["/pagesRoom/purchase/purchase", { id, byBor: 1 }],
    },
    { name: "转进货记录", root: "purchase_add", when: isApproved, to: (id) => ["/pagesOther/bor/changeLog", { id }] },
  ],
};

export const stepsFor = (kind: PageModule, row: BillRow) =>
  (steps[kind] ?? [])
    .filter(({ root, when }) => when(row) && (!root || checkRoot(root)))
    .map(({ name, to }) => ({ name, run: () => void jump("nt", ...to(row.id)) }));
