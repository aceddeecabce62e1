import { billKind, partnerTitles, type BillLine, type PageModule } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import { priceSide } from "../bills/kinds";
import type { Answer, Call } from "../calls/call";
import { demand, seesPrice } from "../calls/rights";
import { writers } from "../calls/texts";
import { verbs } from "../calls/verbs";
import { Refusal } from "../refusal";
import type { Column, Sheet } from "./layout";
import type { Style } from "./templates";

interface Named {
  name: string;
}
type Head = Record<string, unknown> & {
  number: string;
  time: string;
  data: string;
  userinfo: Named | null;
};
/** What the screen of the bill loads: a paper tells nobody more. */
export interface Loaded {
  class: Head;
  chooseList?: BillLine[];
  chooseList1?: BillLine[];
  /** From where to where, of a transfer or an assembly. */
  warehouseInfo?: { info: Named | null; toInfo: Named | null };
}

export function loadBill(call: Call, kind: PageModule, id: string): Loaded {
  const { serverModule } = billKind(kind);
  const verb = verbs.get(`${serverModule}/getInfo`);
  if (!verb || "runSlow" in verb) throw new Refusal("单据类型不存在");
  const asked: Call = { ...call, module: serverModule, verb: "getInfo", fields: { id, method: "edit" } };
  const right = typeof verb.right === "function" ? verb.right(asked) : verb.right;
  if (right !== "open" && right !== "login" && right !== "quiet") demand(call.user, right);
  return (("read" in verb ? verb.read(asked) : verb.run(asked)) as Answer).info as Loaded;
}

const text = (value: unknown) => (value === undefined || value === null ? "" : String(value));
const nameOf = (info: unknown) => (info as Named | null | undefined)?.name ?? "";
const isSome = ([, value]: readonly [string, string]) => !!value;

/** Amounts that a kind's paper ends with, in the words of its own side. */
const amounts: Partial<Record<PageModule, readonly (readonly [label: string, field: string])[]>> = {
  sale: [
    ["折后金额", "discount"],
    ["其他费用", "cost"],
    ["扣除定金", "deposit"],
    ["本单应收", "total_sum"],
    ["本次收款", "money"],
  ],
  purchase: [
    ["折后金额", "discount"],
    ["其他费用", "cost"],
    ["扣除定金", "deposit"],
    ["本单应付", "total_sum"],
    ["本次付款", "money"],
  ],
  sor: [
    ["折后金额", "discount"],
    ["其他费用", "cost"],
    ["总计金额", "actual"],
    ["定金", "deposit"],
  ],
  bor: [
    ["折后金额", "discount"],
    ["其他费用", "cost"],
    ["总计金额", "actual"],
    ["定金", "deposit"],
  ],
  reSale: [
    ["本单应退", "actual"],
    ["本次退款", "money"],
  ],
  rePurchase: [
    ["本单应退", "actual"],
    ["本次退款", "money"],
  ],
};
/** Nobody sees a price on these. */
const withoutPrices: readonly PageModule[] = ["allocation", "roomCheck"];

export function billSheet(call: Call, kind: PageModule, { class: head, ...loaded }: Loaded, style: Style) {
  const { money, quantity } = writers(call.db);
  const { partner, title } = billKind(kind);
  // What is hidden from its reader is not told as 0.00 to whoever gets the paper.
  const hasPrices = !withoutPrices.includes(kind) && seesPrice(call.user, priceSide(kind));
  const isShort = style === "short";
  const { warehouseInfo: moved } = loaded;
  const facts = [
    ["单号", head.number],
    ["日期", head.time],
    ...(partner ? [[partnerTitles[partner], nameOf(head[`${partner}info`])] as const] : []),
    ["仓库", moved ? `${nameOf(moved.info)} → ${nameOf(moved.toInfo)}` : nameOf(head.warehouseinfo)],
    ["业务员", nameOf(head.salesmaninfo)],
    ["制单人", nameOf(head.userinfo)],
    ["收货人", text(head.deliveryname)],
    ["联系电话", text(head.deliverymobile)],
    ["收货地址", text(head.deliveryaddress)],
  ] as (readonly [string, string])[];

  const lines = [...(loaded.chooseList ?? []), ...(loaded.chooseList1 ?? [])];
  /** Only where a line has something to say: the names need the room. */
  const words = (title: string, width: number, of: (line: BillLine) => string) =>
    !isShort && lines.some(of) ? [{ title, width, of }] : [];
  const columns: (Column & { of: (line: BillLine) => string })[] = [
    { title: "商品", width: 9, of: (line) => line.name + (line.attrStr ? ` / ${line.attrStr}` : "") },
    ...words("规格", 5, (line) => text(line.spec)),
    { title: "数量", width: 4, right: true, of: (line) => `${quantity(line.nums)}${line.unitName}` },
    ...(hasPrices && !isShort
      ? [{ title: "单价", width: 4, right: true as const, of: (line: BillLine) => money(line.discountprice) }]
      : []),
    ...(hasPrices
      ? [{ title: "金额", width: 5, right: true as const, of: (line: BillLine) => money(line.tax_total ?? line.total) }]
      : []),
    ...words("备注", 4, (line) => text(line.data)),
  ];
  const sums = columns.map(({ title: name }, index) => {
    if (!index) return "合计";
    if (name === "数量") return quantity(lines.reduce((sum, line) => sum.plus(exact(line.nums)), exact(0)).toFixed());
    return name === "金额"
      ? money(lines.reduce((sum, l) => sum.plus(exact(l.tax_total ?? l.total)), exact(0)).toFixed())
      : "";
  });
  const accounts = (head.accountList as { accountDis: string; money: string }[] | undefined) ?? [];
  const moneyFacts = accounts.map(({ accountDis, money: paid }) => [accountDis, money(paid)] as const);
  const totals = ((hasPrices && amounts[kind]) || [])
    .filter(([, field]) => field !== "deposit" || !exact(text(head[field])).eq(0))
    .map(([label, field]) => [label, money(text(head[field]))] as const);
  return {
    title,
    facts: facts.filter(isSome),
    table: lines.length ? { columns, rows: lines.map((line) => columns.map(({ of }) => of(line))), sums } : undefined,
    totals: [...totals, ...moneyFacts, ...(accounts.length ? [["合计", money(text(head.total))] as const] : [])],
    notes: head.data ? [`备注：${head.data}`] : [],
  } satisfies Omit<Sheet, "head">;
}
