/*
 * Builds the screen part that lists the goods lines of sales, purchases or their returns. A
 * definition names the kind of bill and its extras; the partner of that kind then decides the
 * partner filter and which right governs prices. `listPartsAt` does the loading, searching and
 * filtering, and this code adds the columns, the gates and the offer to pick gifts. `useLineList`
 * unwraps the refs, so a template reads the values directly.
 */
import { billFacts, billKinds, deedOf } from "@contract/bills";
import type { ListedLine } from "@contract/replies/listedBills";
import { isNotOff } from "@contract/sysCfg";
import { proxyRefs, type ShallowUnwrapRef } from "vue";
import { isCanZpRet, useSysCfg } from "@/trait/logic/global";
import type { Field } from "../form-field/field";
import { listPartsAt } from "../list-screen/list";
import type { Cell } from "../report/cells";
import { goodsKeyword, reportFilters as filters } from "../report/filters";
import { useGates } from "../report/report";

interface LineListDefinition {
  kind: "sale" | "purchase" | "sor" | "bor";
  /** Filters beside those of all kinds: after the maker, and at the end. */
  ofMaker?: readonly Field[];
  last?: readonly Field[];
  /** Its lines may be gifts, which can be shown alone. */
  hasGifts?: true;
  /** Figures beside quantity, price and amount. */
  cells?: readonly Cell<ListedLine>[];
  /**
   * Turns the lines of a loaded page before they join the list.
   */
  mapper?: (lines: ListedLine[]) => ListedLine[];
}

/**
 * Compared as a number, so "0.00" counts as not given, just like "".
 */
const isGiven = (value: string) => value !== "" && Number(value) !== 0;

function cellsOf(isSelling: boolean, own: readonly Cell<ListedLine>[]): Cell<ListedLine>[] {
  // Marks price and amount as sale or cost figures, so that the viewer's rights for the one or the
  // other can apply.
  const tells = isSelling ? "sale" : "cost";
  return [
    { label: "数量", value: "nums" },
    { label: "仓库", value: ({ warehouseinfo }) => warehouseinfo?.name || "所有仓库", words: true },
    { label: "单价", value: "price", tells },
    { label: "金额", value: "total", tells, strong: true },
    ...own,
    { label: "副数量", value: ({ nums1 }) => (isGiven(nums1) ? nums1 : ""), ifSet: true },
  ];
}

function lineListParts(definition: LineListDefinition) {
  const { kind, ofMaker = [], last = [], hasGifts, cells = [], mapper } = definition;
  // A kind that names no partner is treated as one of customers.
  const { partner = "customer" } = billFacts(kind);
  const { period, warehouse, user, goodsTexts, goodsClass, brand, location } = filters;
  // Has to come before `listPartsAt`, which loads at once and thereby already calls `refresh`.
  const { sysCfg, refresh } = useSysCfg();
  // A function rather than a value, so that the salesman filter follows settings that arrive after
  // the screen was built.
  const hasSalesman = () => isNotOff(sysCfg.value.isCanSalesman);

  const list = listPartsAt({
    url: `/${billKinds[kind].serverModule}/infoLists`,
    title: `${deedOf(kind)}明细`,
    mapper,
    keywordPlace: goodsKeyword,
    sortOptions: [
      { name: "默认排序", notIcon: true },
      { name: "业务日期", field: "time" },
      { name: "单号", field: "number" },
      { name: "金额", field: "total" },
    ],
    filterFields: [
      { field: "cls_number", label: "单据编号" },
      filters[partner],
      ...period,
      warehouse,
      user,
      ...ofMaker.map((field) => (field.field === "salesman" ? { ...field, when: hasSalesman } : field)),
      ...goodsTexts,
      goodsClass,
      brand,
      location,
      ...last,
    ],
    confirmDropsKeyword: true,
    // Asked for at the start and again after 清空条件, so `zp` returns to 0 then too.
    filters: () => (hasGifts ? { zp: 0 } : {}),
    onReload: () => void refresh(),
  });

  return {
    ...list,
    kind,
    cells: cellsOf(partner === "customer", cells),
    gates: useGates(),
    canPickGifts: !!hasGifts && isCanZpRet(),
  };
}

export type LineList = ShallowUnwrapRef<ReturnType<typeof lineListParts>>;

/** The goods lines of all bills of one kind, one by one; each leads to its bill. */
export const useLineList = (definition: LineListDefinition): LineList => proxyRefs(lineListParts(definition));
