import { deedOf } from "@contract/bills";
import type { Counts } from "@contract/replies/home";
import type { RightCode } from "@contract/rights";
import type { Figure } from "@/components/figure-row/FigureRow.vue";
import { withPlaces } from "@/components/money/amount";
import type { Address } from "@/config/pages";
import { checkRoot, jump } from "@/trait";

/** Today, and what waits for somebody, behind a closed eye. */
export const noCounts: Counts = {
  sales: "0.00",
  grosssales: "0.00",
  money: "0.00",
  numbers: 0,
  roomNums: "0",
  roomWarningNums: 0,
  expWarningNums: 0,
  cusNums: 0,
  sorFhNums: 0,
  borFhNums: 0,
  saleShNums: 0,
  sorShNums: 0,
  purchaseShNums: 0,
  borShNums: 0,
};

/** What the company owns, behind a closed eye: the parts that its total is made of. */
export const noAssets = {
  totalmoney: "0.00",
  accountAmt: "0.00",
  productAmt: "0.00",
  receiveAmt: "0.00",
  repayAmt: "0.00",
};

/** Figures that have not come are left out. */
export type KnownCounts = Partial<Counts>;
export type KnownAssets = Partial<typeof noAssets>;

/** What decides whether a user reads a figure or its zero. */
export interface Viewer {
  may: (code: RightCode) => boolean;
  hidesCost: boolean;
  /** The eye over the figures is open. */
  isOpen: boolean;
}

interface Gate {
  needs: readonly RightCode[];
  /** It tells what goods cost. */
  tellsCost?: true;
}
export const shown = (
  value: string | number | undefined,
  zero: string,
  { needs, tellsCost }: Gate,
  { may, hidesCost, isOpen }: Viewer,
): string | undefined => (isOpen && needs.every(may) && !(tellsCost && hidesCost) ? value?.toString() : zero);

function amount(value: string | undefined, gate: Gate, viewer: Viewer) {
  const seen = shown(value, "0.00", gate, viewer);
  return seen === undefined ? undefined : withPlaces(seen);
}

const goals = {
  profit: ["data_form", "/pagesAnalysis/profit/goodsLists"],
  stock: ["room_add", "/pagesRoom/room/lists"],
  warning: ["room_add", "/pagesRoom/roomWarning/lists"],
  expiry: ["room_add", "/pagesRoom/roomExpire/lists"],
  customers: ["customer_form", "/pagesSale/customer/lists"],
  receivables: ["gather_form", "/pagesFinance/receivableArrears/lists"],
  payables: ["payment_form", "/pagesFinance/payArrears/lists"],
} as const satisfies Record<string, readonly [RightCode, Address]>;

/** Opens the list behind a figure for who may see it; a figure says nothing of rights. */
const to = (goal: keyof typeof goals) => () => {
  const [root, page] = goals[goal];
  if (checkRoot(root)) jump("nt", page);
};

const selling: Gate = { needs: ["sale_form", "index_sale_form"] };

/** The first figures of the new layout and of the simplified one. */
export const todayFigures = ({ grosssales, sales, numbers }: KnownCounts, viewer: Viewer): Figure[] => [
  {
    label: "今日销售毛利",
    value: shown(grosssales, "0.00", { ...selling, tellsCost: true }, viewer),
    open: to("profit"),
  },
  { label: "今日销售额", value: shown(sales, "0.00", selling, viewer), open: to("profit") },
  { label: "今日销售笔数", value: shown(numbers, "0", selling, viewer), unit: "笔", open: to("profit") },
];

const stock: Gate = { needs: ["room_add"] };

export function storeFigures(counts: KnownCounts, assets: KnownAssets, viewer: Viewer): Figure[][] {
  const nums = shown(counts.roomNums, "0", stock, viewer) ?? "–";
  const value = amount(assets.productAmt, { ...stock, tellsCost: true }, viewer) ?? "–";
  return [
    [
      { label: "库存总数/总额", value: `${nums}/${value}`, open: to("stock") },
      {
        label: "客户欠款",
        value: amount(assets.receiveAmt, { needs: ["gather_form"] }, viewer),
        open: to("receivables"),
      },
      {
        label: "供应商欠款",
        value: amount(assets.repayAmt, { needs: ["payment_form"] }, viewer),
        open: to("payables"),
      },
    ],
    [
      { label: "库存预警", value: shown(counts.roomWarningNums, "0", stock, viewer), open: to("warning") },
      { label: "保质期预警", value: shown(counts.expWarningNums, "0", stock, viewer), open: to("expiry") },
      {
        label: "客户数",
        value: shown(counts.cusNums, "0", { needs: ["customer_form"] }, viewer),
        open: to("customers"),
      },
    ],
  ];
}

/** Here arrears belong to the assets, which not everybody sees who may receive money. */
export const simpleFigures = (counts: KnownCounts, assets: KnownAssets, viewer: Viewer): Figure[] => [
  { label: "库存总数", value: shown(counts.roomNums, "0", stock, viewer), open: to("stock") },
  { label: "库存预警", value: shown(counts.roomWarningNums, "0", stock, viewer), open: to("warning") },
  {
    label: "客户欠款",
    value: amount(assets.receiveAmt, { needs: ["index_assets_form"] }, viewer),
    open: to("receivables"),
  },
];

/** Lists that open with just the bills that were counted. */
export const todos = [
  { caption: "待发货", field: "sorFhNums", root: "sor_form", page: "/pagesOther/sor/lists", flag: "fh" },
  { caption: "待收货", field: "borFhNums", root: "bor_form", page: "/pagesOther/bor/lists", flag: "sh" },
  { caption: "待审核销售", field: "saleShNums", root: "sale_form", page: "/pagesSale/sale/lists", flag: "dsh" },
  {
    caption: `待审核${deedOf("sor")}`,
    field: "sorShNums",
    root: "sor_form",
    page: "/pagesOther/sor/lists",
    flag: "dsh",
  },
  {
    caption: "待审核进货",
    field: "purchaseShNums",
    root: "purchase_form",
    page: "/pagesRoom/purchase/lists",
    flag: "dsh",
  },
  {
    caption: `待审核${deedOf("bor")}`,
    field: "borShNums",
    root: "bor_form",
    page: "/pagesOther/bor/lists",
    flag: "dsh",
  },
] as const satisfies readonly { caption: string; field: keyof Counts; root: RightCode; page: Address; flag: string }[];
