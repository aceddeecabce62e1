import type { Rows } from "@contract/replies";
import { computed, proxyRefs, type ShallowUnwrapRef } from "vue";
import { toBrandChoose, toGoodsClassChoose, toUnitChoose, toWarehouseChoose } from "@/trait/chooserJump";
import type { PickKey } from "@/trait/handBacks";
import { useAsked } from "@/trait/asked";
import { getStorageSync, removeStorageSync, setStorageSync } from "@/trait/storage";
import type { Field } from "../form-field/field";
import { givenOnce, listParts, type Filters, type RowAt, type SortOption } from "../list-screen/list";

/** A switch that the phone remembers: "1" under its key while it is on. */
interface StockSwitch {
  field: string;
  label: string;
  key: string;
}
export const switches = {
  zero: { field: "disZero", label: "过滤零库存", key: "roomDisZero" },
  assist: { field: "isAssist", label: "显示为辅助数量", key: "roomIsAssist" },
} satisfies Record<string, StockSwitch>;

const choose = (field: string, label: string, open: () => void, key: PickKey, verb = "请选"): Field => ({
  field,
  label,
  entry: "choose",
  open,
  key,
  placeholder: `${verb}${label}`,
});
/** Lines of the filter panels; a list names those it has, in its own order. */
export const stockFilters = {
  batch: { field: "batch", label: "批次号" },
  name: { field: "name", label: "名称" },
  attr: { field: "attrStr", label: "属性" },
  number: { field: "number", label: "编号" },
  code: { field: "code", label: "条码" },
  spec: { field: "spec", label: "规格型号" },
  class: choose("class", "分类", toGoodsClassChoose, "goodsClassChooseRet", "请选择"),
  warehouse: (isDb?: 1) => choose("warehouse", "仓库", () => toWarehouseChoose("", isDb), "warehouseChooseRet"),
  brand: choose("brand", "品牌", toBrandChoose, "brandChooseRet"),
  unit: choose("unit", "单位", toUnitChoose, "unitChooseRet"),
  location: { field: "location", label: "货位" },
  remark: { field: "data", label: "备注信息" },
} satisfies Record<string, Field | ((isDb?: 1) => Field)>;

const { batch, name, number, code, spec, warehouse, brand, unit, location, remark } = stockFilters;
export const batchFilters: Field[] = [
  batch,
  name,
  number,
  code,
  spec,
  stockFilters.class,
  warehouse(),
  brand,
  unit,
  location,
  remark,
];

interface StockListDefinition<Row, Sent = Row> {
  url: string;
  title: string;
  keywordPlace?: string;
  sortOptions: readonly SortOption[];
  fields: readonly Field[];
  /** Can also be scanned. */
  codeField: string;
  /** In the filter panel; they count once it is confirmed, and 清空条件 turns them off. */
  panel?: readonly StockSwitch[];
  /** The switches of the panel belong to other lists and are not offered here. */
  hidesPanel?: true;
  /** Over the rows; they count at once and survive 清空条件. */
  top?: readonly StockSwitch[];
  filters?: Filters;
  hasTotals?: true;
  mapper?: (rows: Sent[]) => Row[];
}

function remember({ key }: StockSwitch, isOn: boolean) {
  if (isOn) setStorageSync(key, "1");
  else removeStorageSync(key);
}
/** Those that are on. */
const remembered = (of: readonly StockSwitch[]): Filters =>
  Object.fromEntries(of.filter(({ key }) => String(getStorageSync(key)) === "1").map(({ field }) => [field, 1]));

function stockListParts<Row extends { id?: unknown }, Sent = Row>(definition: StockListDefinition<Row, Sent>) {
  const { fields, panel: inPanel = [], hidesPanel, top = [], filters, hasTotals, ...rest } = definition;
  const all = [...inPanel, ...top];
  const panelAtFirst = givenOnce(remembered(inPanel));
  const totals = useAsked("/room/getTotal");

  const list = listParts<Row, Sent>({
    keywordPlace: "名称、简拼、条形码、编号、规格、备注",
    ...rest,
    confirmDropsKeyword: true,
    sums: hasTotals && [totals],
    filters: () => ({
      ...Object.fromEntries([...fields.map(({ field }) => [field, ""]), ...all.map(({ field }) => [field, 0])]),
      ...filters,
      ...remembered(top),
      ...panelAtFirst(),
    }),
    onChosen(chosen) {
      for (const of of inPanel) remember(of, chosen[of.field] === 1);
    },
  });

  return {
    ...list,
    fields,
    codeField: definition.codeField,
    offered: hidesPanel ? [] : inPanel,
    top,
    isOn: computed(() => Object.fromEntries(all.map(({ field }) => [field, list.llParams[field] === 1]))),
    totals,
    hasTotals,
    sumAgain: () => {
      if (hasTotals) void totals.ask({ ...list.llParams });
    },
    turnNow(of: StockSwitch, value: boolean) {
      remember(of, value);
      void list.change({ [of.field]: value ? 1 : 0 });
    },
  };
}

export type StockList<Row extends { id?: unknown }> = ShallowUnwrapRef<ReturnType<typeof stockListParts<Row>>>;

/** A list that asks the stock: the goods' filters, remembered switches and the totals of all that is selected. */
export function useStockList<Path extends keyof Rows, Row extends { id?: unknown } = RowAt<Path>>(
  definition: StockListDefinition<Row, Rows[Path]> & { url: Path },
): StockList<Row> {
  return proxyRefs(stockListParts(definition));
}

/** "0.00" is nothing to tell either; "3 箱" is. */
export const isPresent = (value: unknown) => !!value && Number(value) !== 0;
