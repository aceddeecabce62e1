/*
 * Holds the standard captions of the fields of each form, and the rule for which of them must stay
 * visible. The tables are put together once, when the module loads, from groups that several forms
 * share. Other code reaches them through the exports at the end: the list of forms, the captions
 * of one form, and the test for a field that cannot be hidden.
 */
import type { FieldsModule } from "../contract/bills";

type Captions = Record<string, string>;

/**
 * The groups are spread into the forms, so a caption changed here changes in every form that
 * spreads it. A form that repeats a key after the spread would override it for itself alone.
 */
const head = { number: "单号", time: "单据日期", user: "制单人" };
const foot = { imgUpload: "图片附件", data: "备注" };
const saleHead = { ...head, salesman: "业务员", customer: "客户" };
/**
 * `purchase` does not spread this group: it has `discount` and `cost`, but neither a rate nor a
 * value of the discount.
 */
const discounts = { discount_rate: "折扣率", discount_val: "折扣额", discount: "折后金额", cost: "其他费用" };
const delivery = {
  delivery: "送货信息",
  deliverytime: "送货日期",
  deliveryname: "联系人",
  deliverymobile: "联系电话",
  deliveryaddress: "联系地址",
  fillDevInfo: "使用客户地址",
  chooseAdd: "选择地址",
  syncDevOpen: "同步到客户信息",
};

/** The fields that a company can rename and hide: form → field → its own caption. */
const forms: Record<FieldsModule, Captions> = {
  goods: {
    name: "名称",
    number: "编号",
    spec: "规格型号",
    class: "分类",
    unit: "单位",
    brand: "品牌",
    integral: "兑换积分",
    quality_day: "保质期天数",
    quality_tips_day: "预警天数",
    attribute: "辅助属性",
    code: "条形码",
    buy: "进货价",
    sell: "批发价",
    retail: "零售价",
    stockCfg: "期初库存",
    location: "货位",
    stocktip: "库存预警",
    imgUpload: "商品图片",
    data: "备注",
    productstate: "状态",
  },
  sale: {
    ...saleHead,
    warehouse: "出库仓库",
    saleType: "销售类型",
    ...discounts,
    other_cost: "单据支出",
    deposit: "扣除定金",
    actual: "本单应收",
    balance: "客户余额",
    integral_val: "积分",
    account: "结算账户",
    money: "本次收款",
    saleOpen: "需要发票",
    ...delivery,
    ...foot,
  },
  reSale: {
    ...saleHead,
    warehouse: "入库仓库",
    saleType: "销售类型",
    actual: "本单应退",
    integral_val: "积分",
    account: "结算账户",
    money: "本次退款",
    ...foot,
  },
  purchase: {
    ...head,
    supplier: "供应商",
    warehouse: "入库仓库",
    discount: "折后金额",
    cost: "其他费用",
    other_cost: "单据支出",
    deposit: "扣除定金",
    actual: "本单应付",
    account: "结算账户",
    money: "本次付款",
    invoiceOpen: "需要发票",
    ...foot,
  },
  rePurchase: {
    ...head,
    supplier: "供应商",
    warehouse: "出库仓库",
    actual: "本单应退",
    account: "结算账户",
    money: "本次退款",
    ...foot,
  },
  otSale: { ...head, pagetype: "单据类型", warehouse: "出库仓库", ...foot },
  otPurchase: { ...head, pagetype: "单据类型", warehouse: "入库仓库", ...foot },
  allocation: { ...head, warehouse: "出库仓库", towarehouse: "入库仓库", ...foot },
  packdis: { ...head, warehouse: "原商品仓库", towarehouse: "新商品仓库", ...foot },
  sor: {
    ...saleHead,
    warehouse: "出库仓库",
    saleType: "销售类型",
    ...discounts,
    deposit: "定金",
    actual: "总计金额",
    account: "结算账户",
    ...delivery,
    ...foot,
  },
  bor: {
    ...head,
    supplier: "供应商",
    warehouse: "入库仓库",
    cost: "其他费用",
    deposit: "定金",
    actual: "总计金额",
    account: "结算账户",
    ...foot,
  },
  roomCheck: { ...head, warehouse: "盘点仓库", ...foot },
};

/**
 * The cast holds because `forms` is a Record over FieldsModule: a form that is missing there, or
 * one too many, does not compile.
 */
export const changeableForms = Object.keys(forms) as FieldsModule[];
/**
 * Takes any string. `hasOwn` keeps a name such as "toString", which each object inherits, from
 * passing for a form; an unknown name gives undefined.
 */
export const formFields = (module: string): Captions | undefined =>
  Object.hasOwn(forms, module) ? forms[module as FieldsModule] : undefined;

/** Without these a form cannot be saved: nothing else on its screen can tell them. */
const alwaysShown: Partial<Record<string, string[]>> = {
  goods: ["name"],
  allocation: ["warehouse", "towarehouse"],
  roomCheck: ["warehouse"],
};
/**
 * Stands in for a form that has no list of its own above, and is not added to those lists.
 */
const ofEveryBill = ["customer", "supplier", "account"];

/**
 * ("sale", "customer") is true through the common list, while ("goods", "account") is false, since
 * `goods` has its own list with just "name". It does not look whether the form has such a field:
 * ("otSale", "supplier") is true too.
 */
export const isAlwaysShown = (module: string, field: string) => (alwaysShown[module] ?? ofEveryBill).includes(field);
