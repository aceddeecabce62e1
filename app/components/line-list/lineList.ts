import { billFacts, deedOf, type BillKind } from "@contract/bills";
import { isNotOff } from "@contract/sysCfg";
import { proxyRefs, ref, shallowRef, type ShallowUnwrapRef } from "vue";
import { getSysCfg, isCanZpRet, storedSysCfg } from "@/trait/logic/global";
import type { Field } from "../form-field/field";
import { listParts } from "../list-screen/list";
import type { Cell } from "../report/cells";
import { goodsKeyword, reportFilters as filters } from "../report/filters";
import { useGates } from "../report/report";

type Value = string | number;
type Name = { name: string } | null;

/** One goods line of a bill, with what the list tells of that bill. */
export interface ListedLine {
  id?: Value;
  cls_id: Value;
  cls_number: string;
  cls_time: string;
  cls_user: string;
  cls_customer?: string;
  cls_supplier?: string;
  goodsinfo: { name: string; spec: string };
  attrInfo: Name;
  warehouseinfo: Name;
  salesmaninfo?: Name;
  nums: Value;
  nums1: Value;
  price: Value;
  total: Value;
  batch: string;
  serial?: string;
  product_time?: string;
  expire_time?: string;
}

export interface LineListDefinition<Line> {
  kind: BillKind;
  /** Filters beside those of all kinds: after the maker, and at the end. */
  ofMaker?: readonly Field[];
  last?: readonly Field[];
  /** Its lines may be gifts, which can be shown alone. */
  hasGifts?: true;
  /** Figures beside quantity, price and amount. */
  cells?: readonly Cell<Line>[];
  mapper?: (lines: Line[]) => Line[];
}

const isGiven = (value: Value) => value !== "" && Number(value) !== 0;

function cellsOf<Line extends ListedLine>(isSelling: boolean, own: readonly Cell<Line>[]): Cell<Line>[] {
  const tells = isSelling ? "sales" : "cost";
  return [
    { label: "数量", value: "nums" },
    { label: "仓库", value: ({ warehouseinfo }) => warehouseinfo?.name || "所有仓库" },
    { label: "单价", value: "price", tells },
    { label: "金额", value: "total", tells, strong: true },
    ...own,
    { label: "副数量", value: ({ nums1 }) => (isGiven(nums1) ? String(nums1) : ""), ifSet: true },
  ];
}

function lineListParts<Line extends ListedLine>(definition: LineListDefinition<Line>) {
  const { kind, ofMaker = [], last = [], hasGifts, cells = [], mapper } = definition;
  const { serverModule, partner = "customer" } = billFacts(kind);
  const { period, warehouse, user, goodsTexts, goodsClass, brand, location } = filters;
  const sysCfg = shallowRef(storedSysCfg());
  const hasSalesman = () => isNotOff(sysCfg.value?.isCanSalesman);
  const giftsOnly = ref(false);

  const list = listParts<Line>({
    url: `/${serverModule}/infoLists`,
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
      ...[filters[partner], ...period, warehouse, user],
      ...ofMaker.map((field) => (field.field === "salesman" ? { ...field, when: hasSalesman } : field)),
      ...[...goodsTexts, goodsClass, brand, location, ...last],
    ],
    confirmDropsKeyword: true,
    confirmed: () => (hasGifts ? { zp: giftsOnly.value ? 1 : 0 } : {}),
    onReload: () => void getSysCfg().then((fresh) => (sysCfg.value = fresh ?? sysCfg.value)),
  });

  return {
    ...list,
    kind,
    cells: cellsOf(partner === "customer", cells),
    gates: useGates(),
    giftsOnly,
    canPickGifts: !!hasGifts && isCanZpRet(),
    reset() {
      giftsOnly.value = false;
      return list.reset();
    },
  };
}

export type LineList<Line extends ListedLine> = ShallowUnwrapRef<ReturnType<typeof lineListParts<Line>>>;

/** The goods lines of all bills of one kind, one by one; each leads to its bill. */
export const useLineList = <Line extends ListedLine = ListedLine>(definition: LineListDefinition<Line>) =>
  proxyRefs(lineListParts<Line>(definition)) as LineList<Line>;
