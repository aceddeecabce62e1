/*
 * Turns a bill into the content of a paper: its title, facts, tables, totals and notes. loadBill
 * fetches the bill through the same verb as its screen, under that verb's right, and billSheet
 * arranges what came back without knowing each kind in full: facts with no value and tables with
 * no rows drop out. Prices depend on both the kind and the reader.
 */
import { billFacts, partnerTitles, priceSide, type BillKind } from "../../contract/bills";
import type { GoodsBill, SettledBill } from "../../contract/replies/loadedBills";
import { sumOf } from "../bills/figures";
import type { Answer, Call, Verb } from "../calls/call";
import { seesPrice } from "../calls/hiddenPrices";
import { demand } from "../calls/rights";
import { writers, type Writers } from "../calls/texts";
import { verbs } from "../calls/verbs";
import { Refusal } from "../refusal";
import { amountsOf, paymentsOf, type Head } from "./amounts";
import type { Sheet } from "./layout";
import { countTable, goodsTable, lineAmount, settledTable, type CountedLine } from "./tables";
import type { Style } from "./templates";

/** What the screen of the bill loads: a paper tells nobody more. */
export interface PaperBill extends Partial<Pick<GoodsBill, "chooseList" | "chooseList1" | "warehouseInfo">> {
  class: Head;
  /** Of a count. */
  counted?: CountedLine[];
}

/**
 * Prefers look, then read, and takes run only when the verb has neither.
 */
function loaderOf(verb: Exclude<Verb, { runSlow: unknown }>) {
  if ("look" in verb) return verb.look;
  return "read" in verb ? verb.read : verb.run;
}

export function loadBill(call: Call, kind: BillKind, id: string): PaperBill {
  const { serverModule } = billFacts(kind);
  const verb = verbs.get(`${serverModule}/getInfo`);
  if (!verb || "runSlow" in verb) throw new Refusal("单据类型不存在");
  // The user stays that of the print request, but module and fields become those of the screen; a
  // right that is worked out from the call must see these.
  const asked: Call = { ...call, module: serverModule, fields: { id, method: "edit" } };
  const right = typeof verb.right === "function" ? verb.right(asked) : verb.right;
  // These three names are no codes to demand from a user; any other right is checked before the
  // bill is loaded.
  if (right !== "open" && right !== "login" && right !== "quiet") demand(call.user, right);
  return (loaderOf(verb)(asked) as Answer).info as PaperBill;
}

const nameOf = (info: { name: string } | null | undefined) => info?.name ?? "";
const isSome = ([, value]: readonly [string, string]) => !!value;

/** Nobody sees a price on these. */
const withoutPrices: readonly BillKind[] = ["allocation", "roomCheck"];

/** Its name, 预收抵扣应收, says which bills pay which. */
const offsetTables = (name: string, lists: readonly SettledBill[][], write: Writers) =>
  name.split("抵扣").map((word, side) => settledTable(lists[side]!, write, `${word}单据`));

export function billSheet(call: Call, kind: BillKind, { class: head, ...loaded }: PaperBill, style: Style) {
  const write = writers(call.db);
  // A kind with no fixed partner takes its side from the bill: supplier if the head names one,
  // otherwise customer.
  const { title, partner = head.supplierinfo ? "supplier" : "customer" } = billFacts(kind);
  // What is hidden from its reader is not told as 0.00 to whoever gets the paper.
  const hasPrices = !withoutPrices.includes(kind) && seesPrice(call.user, priceSide(kind));
  const { warehouseInfo: moved, chooseList = [], chooseList1: made } = loaded;
  const facts = [
    ["单号", head.number ?? ""],
    ["日期", head.time],
    ["业务类型", nameOf(head.cate)],
    [partnerTitles[partner], nameOf(head[`${partner}info`])],
    ["往来单位", nameOf(head.orginfo)],
    ["账目类型", nameOf(head.incomeandpaytypeinfo)],
    ["仓库", moved ? `${nameOf(moved.info)} → ${nameOf(moved.toInfo)}` : nameOf(head.warehouseinfo)],
    ["业务员", nameOf(head.salesmaninfo)],
    ["制单人", nameOf(head.userinfo)],
    ["收货人", head.deliveryname ?? ""],
    ["联系电话", head.deliverymobile ?? ""],
    ["收货地址", head.deliveryaddress ?? ""],
  ] as const;

  const told = { write, hasPrices, isShort: style === "short", hasTax: !made };
  function tablesOf() {
    if (made) return [goodsTable(chooseList, told, "原商品"), goodsTable(made, told, "新商品")];
    if (loaded.counted) return [countTable(loaded.counted, write)];
    // For 预付抵扣应付, the out list is titled 预付单据 and the in list 应付单据, so the order of the two lists
    // must match the name.
    if (head.cate) return offsetTables(head.cate.name, [head.billOutList!, head.billInList!], write);
    return [goodsTable(chooseList, told)];
  }
  // The sum from which amountsOf starts: a discounted amount equal to it is not printed.
  const sum = sumOf(chooseList.map((line) => lineAmount(line, true)));
  // Hidden prices remove the steps of the amount due, while payments are listed regardless of
  // hasPrices.
  const amounts = [...(hasPrices ? amountsOf(kind, head, sum) : []), ...paymentsOf(kind, head)];
  return {
    title,
    facts: facts.filter(isSome),
    tables: tablesOf().filter(({ rows }) => rows.length),
    totals: amounts.map(([label, amount]) => [label, write.money(amount.toFixed())] as const),
    notes: head.data ? [`备注：${head.data}`] : [],
  } satisfies Omit<Sheet, "head">;
}
