/*
 * Supplies reports with the lines of their filter panels, their goods sorting and the hint for
 * their keyword box. Most lines open a chooser on another screen and name the key under which its
 * pick comes back; the bill types come from a fixed list, and the rest are typed in or concern the
 * period.
 */
import {
  toAccountChoose,
  toBrandChoose,
  toCustomerChoose,
  toGoodsClassChoose,
  toSalesmanChoose,
  toSupplierChoose,
  toUnitChoose,
  toUserChoose,
  toWarehouseChoose,
} from "@/trait/chooserJump";
import type { PickedRecord } from "@/trait/handBacks";
import { jump } from "@/trait/navigation";
import type { Field } from "../form-field/field";
import { periodFields } from "../form-field/period";
import type { SortOption } from "../list-screen/list";

/**
 * `record` decides the key of the hand-back, `field` the name that the value has in the filters.
 * They are the same unless a fourth argument is given: a customer class comes back under
 * customerClassChooseRet but fills `cus_class`. `user` and `staff` differ in their label and
 * placeholder only; both fill `user`.
 */
const choose = (record: PickedRecord, label: string, open: () => void, field: string = record): Field => ({
  field,
  label,
  entry: "choose",
  open,
  key: `${record}ChooseRet`,
  placeholder: `请选择${label}`,
});
const types = (names: readonly (readonly [id: number, name: string])[]): Field => ({
  field: "type",
  label: "单据类型",
  entry: "sheet",
  // The names are known beforehand, yet `load` gives a promise. The pair [4, "销售单"] becomes { id:
  // 4, name: "销售单" }, as new objects with every call.
  load: async () => names.map(([id, name]) => ({ id, name })),
  placeholder: "请选择单据类型",
});

/**
 * Stands alone as `location` and is also the first line of `goodsPlace`.
 */
const location: Field = { field: "location", label: "商品货位" };

/**
 * `pageType` asks for the list as a chooser instead of the plain list.
 */
const toCustomerClassChoose = () => void jump("nt", "/pagesBase/customerClass/lists", { pageType: "choose" });

/** Lines of the reports' filter panels; a report names those it has, in its own order. */
export const reportFilters = {
  saleType: types([
    [0, "全部类型"],
    [4, "销售单"],
    [5, "销售退货单"],
    [6, "零售单"],
    [7, "零售退货单"],
  ]),
  purchaseType: types([
    [0, "全部类型"],
    [1, "进货单"],
    [3, "进货退货单"],
  ]),
  customer: choose("customer", "客户", toCustomerChoose),
  customerClass: choose("customerClass", "客户分类", toCustomerClassChoose, "cus_class"),
  supplier: choose("supplier", "供应商", toSupplierChoose),
  period: periodFields(),
  warehouse: choose("warehouse", "仓库", () => toWarehouseChoose()),
  user: choose("user", "制单人", toUserChoose),
  staff: choose("user", "员工", toUserChoose),
  salesman: { ...choose("salesman", "业务员", toSalesmanChoose), placeholder: "请选业务员" },
  account: choose("account", "结算账户", toAccountChoose),
  goodsTexts: [
    { field: "name", label: "商品名称" },
    { field: "number", label: "商品编号" },
    { field: "code", label: "商品条码" },
    { field: "spec", label: "规格型号", placeholder: "请输入商品规格型号" },
  ],
  goodsClass: choose("goodsClass", "商品分类", toGoodsClassChoose, "class"),
  brand: choose("brand", "商品品牌", toBrandChoose),
  unit: choose("unit", "商品单位", toUnitChoose),
  location,
  goodsPlace: [location, { field: "data", label: "商品备注", placeholder: "请输入商品备注信息" }],
  billTexts: [
    { field: "number", label: "单据编号" },
    { field: "data", label: "单据备注", placeholder: "请输入单据备注信息" },
  ],
} satisfies Record<string, Field | readonly Field[]>;

/**
 * Has the same entries as `recordSorting`, but is a list apart: a change to one does not reach the
 * other.
 */
export const goodsSorting: readonly SortOption[] = [
  { name: "默认排序", notIcon: true },
  { name: "创建日期", field: "id" },
  { name: "名称", field: "name" },
  { name: "编号", field: "number" },
];
export const goodsKeyword = "名称、简拼、条形码、编号、规格、备注";
