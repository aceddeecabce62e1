/** The kinds of bill that are printed as receipts. */
export const receiptKinds = ["sale", "reSale", "purchase"] as const;
export type ReceiptKind = (typeof receiptKinds)[number];
export const isReceiptKind = (kind: string): kind is ReceiptKind => receiptKinds.some((one) => one === kind);

/** Something that a receipt can print. The company decides on its words, and whether it stands there. */
export interface ReceiptField {
  fieldid: string;
  /** Its name for whoever changes it; `text` is what the paper says. */
  fieldname: string;
  text: string;
  /** Printed at 1 only. */
  ifshow: number;
}

/** What the server keeps of a field once somebody has changed it. */
export type StoredField = Pick<ReceiptField, "fieldid" | "text" | "ifshow">;

interface Row {
  name: string | Record<ReceiptKind, string>;
  ifshow: 0 | 1 | 2;
  only?: readonly ReceiptKind[];
}
const on = (name: Row["name"], ...only: ReceiptKind[]): Row => ({ name, ifshow: 1, only });
const off = (name: Row["name"], ...only: ReceiptKind[]): Row => ({ name, ifshow: 0, only });

/** The receipts have their fields in this order, which stays: new ones come at the end. */
const catalogue = {
  width: on("打印尺寸"),
  hearder: { name: "页眉", ifshow: 2 },
  footer: on("页脚"),
  customer: on("客户", "sale", "reSale"),
  supplier: on("供应商", "purchase"),
  number: on("单号"),
  time: on("日期"),
  title: on("商品"),
  code: on("条形码"),
  spec: on("属性/规格"),
  unit: on("单位"),
  nums: on("数量"),
  price: on("单价"),
  total: on("金额"),
  actual: on({ sale: "应收金额", reSale: "应退金额", purchase: "应付金额" }),
  money: on({ sale: "合计实收", reSale: "实退金额", purchase: "实付金额" }),
  arrears: on("累计欠款"),
  data: on("备注"),
  deliverytime: on("送货日期", "sale"),
  deliveryaddress: on("送货地址", "sale"),
  deliverymobile: on("联系电话", "sale"),
  deliveryname: on("客户联系人", "sale"),
  mname: on("店铺名称"),
  mtel: on("店铺电话"),
  maddress: on("店铺地址"),
  ptime: on("打印时间"),
  user: on("制单人"),
  account: on("结算账户"),
  allTotal: on("合计"),
  salesman: off("业务员", "sale", "reSale"),
  discount_val_full: off("优惠金额", "sale"),
  cost: off("其他费用", "sale"),
  big_actual: off({ sale: "应收大写", reSale: "应退大写", purchase: "应付大写" }),
  qqarrears: off("前期欠款"),
  bdarrears: off("本单欠款", "sale"),
  customerIntegral: off("客户积分", "sale", "reSale"),
  imgDesc1: off("图片1描述"),
  imgDesc2: off("图片2描述"),
  imgDesc3: off("图片3描述"),
  sortNum: off("序号"),
  gnumber: off("编号"),
  discount: off("折扣", "sale"),
  discountPrice: off("折后价", "sale"),
  product_time: off("生产日期"),
  quality_day: off("有效期"),
  expire_time: off("失效日期"),
  batch: off("批次"),
  serial: off("串码"),
  wordSize: on("字体大小"),
  discount_rate: off("折扣率", "sale"),
} satisfies Record<string, Row>;
export type FieldId = keyof typeof catalogue;

export const STANDARD_SIZE = "标准大小";
export const LARGER_SIZE = "字体稍大";
export const paperWidths = ["58", "80", "110"] as const;
/** At the end of the paper; each has its description among the fields. */
export const MOST_PICTURES = 3;

const defaultText = (id: string, name: string) => (id === "wordSize" ? STANDARD_SIZE : name);

/** A kind's fields with the company's changes in them: fresh copies, always in the same order. */
export function printsetOf(kind: ReceiptKind, stored: readonly StoredField[] = []): ReceiptField[] {
  return Object.entries<Row>(catalogue)
    .filter(([, { only }]) => !only?.length || only.includes(kind))
    .map(([fieldid, { name, ifshow }]) => {
      const fieldname = typeof name === "string" ? name : name[kind];
      const own = stored.find((one) => one.fieldid === fieldid);
      return {
        fieldid,
        fieldname,
        text: own?.text ?? defaultText(fieldid, fieldname),
        ifshow: own?.ifshow ?? ifshow,
      };
    });
}

/** Columns of a line. A width that was never chosen counts as 80 mm. */
export const getLineWidth = (text: string) => ({ 58: 32, 110: 68 })[Number.parseInt(text, 10)] ?? 48;
