import type { PickedRecord } from "@/trait/handBacks";
import { billFacts, billKinds, partnerTitles, type BillKind, type Partner } from "@contract/bills";
import {
  toAccountChoose,
  toCustomerChoose,
  toSalesmanChoose,
  toSupplierChoose,
  toToWarehouseChoose,
  toUserChoose,
  toWarehouseChoose,
} from "@/trait/chooserJump";
import { isCanNewYdForm, type Named } from "@/trait/logic/global";
import { getStorageSync, setStorageSync } from "@/trait/storage";
import type { Field } from "../form-field/field";
import { periodFields } from "../form-field/period";
import type { SortOption } from "../list-screen/list";

/** Their lists show none. */
const noAmount = new Set<BillKind>(["writeoff", "allocation", "packdis", "roomCheck"]);

export const billSorting = (kind: BillKind): SortOption[] => {
  const { partner } = billFacts(kind);
  return [
    { name: "默认排序", notIcon: true },
    { name: "业务日期", field: "time" },
    { name: "单号", field: "number" },
    ...(partner ? [{ name: partnerTitles[partner], field: partner }] : []),
    ...(noAmount.has(kind) ? [] : [{ name: "金额", field: "total" }]),
  ];
};

const choose = (field: PickedRecord | "towarehouse", label: string, open: () => void): Field => ({
  field,
  label,
  entry: "choose",
  open,
  key: `${field}ChooseRet`,
  placeholder: `请选${label}`,
});
const [startTime, endTime] = periodFields();
const state = (field: string, label: string, states: () => readonly Named[]) =>
  ({
    field,
    label,
    entry: "sheet",
    load: async () => states(),
    placeholder: `请选择${label}`,
  }) satisfies Field;

const all = { id: 0, name: "全部状态" };
const auditStates = [all, { id: 1, name: "未审核" }, { id: 2, name: "已审核" }];
const payStates = [
  all,
  { id: 1, name: "未付款" },
  { id: 2, name: "部分付款" },
  { id: 5, name: "未付款+部分付款" },
  { id: 3, name: "已付款" },
  { id: 4, name: "强制核销" },
];

/** `moved` says what is done with the goods of an order: 出库 or 入库. */
function orderStates(moved: string): Named[] {
  const isNew = isCanNewYdForm();
  return [
    all,
    { id: 1, name: "未审核" },
    { id: 2, name: `未${moved}` },
    { id: 3, name: `部分${moved}` },
    ...(isNew ? [{ id: 5, name: `未${moved}+部分${moved}` }] : []),
    { id: 4, name: `已${moved}` },
    ...(isNew ? [{ id: 6, name: "已终止" }] : []),
  ];
}

/** Lines of the filter panels; a list names those it has, in its own order. */
export const billFilters = {
  goods: { field: "name", label: "商品名称" },
  number: { field: "number", label: "单据编号" },
  customer: choose("customer", "客户", toCustomerChoose),
  supplier: choose("supplier", "供应商", toSupplierChoose),
  startTime,
  endTime,
  audit: state("type", "审核状态", () => auditStates),
  payment: state("billtype", "核销状态", () => payStates),
  warehouse: (label: string) => choose("warehouse", label, () => toWarehouseChoose()),
  user: choose("user", "制单人", toUserChoose),
  salesman: choose("salesman", "业务员", toSalesmanChoose),
  account: choose("account", "结算账户", toAccountChoose),
  remark: { field: "data", label: "备注信息" },
  order: (kind: "sor" | "bor") => state("type", "状态", () => orderStates(kind === "sor" ? "出库" : "入库")),
} satisfies Record<string, Field | ((...args: never[]) => Field)>;

/** The panel of most kinds; `own` stands before the remark. */
export function usualFilters(kind: BillKind, warehouse: string, own: readonly Field[] = []): Field[] {
  const { partner, isPayable } = billFacts(kind);
  const { goods, number, startTime, endTime, audit, user, salesman, account, payment, remark } = billFilters;
  return [
    goods,
    number,
    ...(partner ? [billFilters[partner]] : []),
    startTime,
    endTime,
    audit,
    billFilters.warehouse(warehouse),
    user,
    ...(partner === "customer" ? [salesman] : []),
    ...(isPayable ? [account, payment] : []),
    ...own,
    remark,
  ];
}

/** The panel of receipts and issues without a partner, which may be a surplus or a loss. */
export function otherFilters(kind: "otPurchase" | "otSale", warehouse: string): Field[] {
  const names = billKinds[kind].pagetypes.map((name, id) => ({ id: id + 1, name }));
  const pagetype = state("pagetype", "单据类型", () => names);
  const usual = usualFilters(kind, warehouse);
  return usual.toSpliced(usual.indexOf(billFilters.audit) + 1, 0, pagetype);
}

/** The panel of orders. */
export function orderFilters(kind: "sor" | "bor"): Field[] {
  const { goods, number, startTime, endTime, user, salesman, account, remark } = billFilters;
  const [partner, warehouse] =
    kind === "sor" ? (["customer", "所出仓库"] as const) : (["supplier", "所入仓库"] as const);
  return [
    goods,
    number,
    billFilters[partner],
    startTime,
    endTime,
    billFilters.order(kind),
    billFilters.warehouse(warehouse),
    user,
    ...(kind === "sor" ? [salesman] : []),
    account,
    remark,
  ];
}

/** For the next time that orders are looked at; "" lets go of it. */
export function rememberState(kind: "sor" | "bor", id: unknown, name = "") {
  if (!isCanNewYdForm()) return;
  setStorageSync(`${kind}ListTypeVal`, id);
  setStorageSync(`${kind}ListType`, name);
}

/** The state of orders that this phone has looked at last, also after a logout. */
export function rememberedState(kind: "sor" | "bor") {
  const name = getStorageSync<string>(`${kind}ListType`);
  if (!name || !isCanNewYdForm()) return undefined;
  // All states are 0, which reads like nothing stored.
  return { filters: { type: Number(getStorageSync(`${kind}ListTypeVal`)) || 0 }, shown: { type: name } };
}

/** The panel of bills that move goods between two warehouses, or from one into other goods. */
export function moveFilters(from: string, to: string): Field[] {
  const { goods, number, startTime, endTime, audit, user, remark } = billFilters;
  const warehouse = choose("warehouse", from, () => toWarehouseChoose("", 1));
  const towarehouse = choose("towarehouse", to, () => toToWarehouseChoose("", 1));
  return [goods, number, startTime, endTime, audit, warehouse, towarehouse, user, remark];
}

/** The panel of bills of money alone. */
export function moneyFilters(...partners: Partner[]): Field[] {
  const { number, startTime, endTime, audit, user, remark } = billFilters;
  return [number, ...partners.map((partner) => billFilters[partner]), startTime, endTime, audit, user, remark];
}
