import { hexToBinary, PrinterCommand } from "./commands";
import { getLineWidth, LARGER_SIZE, printsetOf, type FieldId, type ReceiptKind, type StoredField } from "./fields";
import { goodsTable, type Size, type Texts } from "./goodsTable";
import * as layout from "./layout";

/** What the company has decided on a kind's receipts. */
export interface ReceiptSettings {
  cfg?: readonly StoredField[];
  /** The receipt's pictures as commands in hex text, with feed and cut at their end. */
  printImgStr?: string;
  sysInfo?: Partial<Record<"isCanSalesman" | "isCanBatch" | "isCanSerial" | "isCanQuality", string>>;
}

/** A bill as its receipt tells it. All figures are texts: they are measured. */
export interface ReceiptData {
  isPf?: string;
  tHeadArr?: readonly Size[];
  data: { goods?: readonly Texts[] } & { [name: string]: string | undefined | readonly Texts[] };
}

/** What differs between the kinds. What one of them does not have at all is missing from its fields. */
interface Shape {
  partner: FieldId;
  /** Hidden columns leave no room. */
  closesUp: boolean;
  /** Salesmen are printed only where the company has them. */
  asksForSalesmen: boolean;
  delivery: readonly FieldId[];
  /** Side by side where the paper is wide enough. */
  arrears: readonly (readonly FieldId[])[];
}
const shapes: Record<ReceiptKind, Shape> = {
  sale: {
    partner: "customer",
    closesUp: true,
    asksForSalesmen: true,
    delivery: ["deliverytime", "deliveryaddress", "deliverymobile", "deliveryname"],
    arrears: [
      ["qqarrears", "bdarrears"],
      ["arrears", "customerIntegral"],
    ],
  },
  reSale: {
    partner: "customer",
    closesUp: false,
    asksForSalesmen: false,
    delivery: [],
    arrears: [["qqarrears", "arrears"], ["customerIntegral"]],
  },
  purchase: {
    partner: "supplier",
    closesUp: false,
    asksForSalesmen: false,
    delivery: [],
    arrears: [["qqarrears", "arrears"]],
  },
};

const amounts: readonly FieldId[] = ["discount_rate", "discount_val_full", "cost", "actual", "big_actual", "money"];
/** What is due for this bill, or paid. */
const dues: readonly FieldId[] = ["actual", "big_actual", "money", "bdarrears"];
/** They lie between the sum of the lines and the amount due: without them it would not add up. */
const differences: readonly FieldId[] = ["discount_val_full", "cost"];
const usualTexts = new Map(printsetOf("sale").map(({ fieldid, text }) => [fieldid, text]));

/** The company's settings as the questions that a receipt asks. */
function reader(kind: ReceiptKind, { cfg, sysInfo = {} }: ReceiptSettings) {
  const fields = new Map(printsetOf(kind, cfg).map((field) => [field.fieldid, field]));
  const textOf = (id: FieldId) => fields.get(id)?.text ?? usualTexts.get(id) ?? "";
  return {
    textOf,
    isShown: (id: FieldId) => fields.get(id)?.ifshow === 1,
    /** Nobody has decided against it. */
    isOpen: (id: FieldId) => !fields.get(id)?.ifshow,
    width: getLineWidth(textOf("width")),
    bodyHeight: textOf("wordSize") === LARGER_SIZE ? (2 as const) : (1 as const),
    has: (feature: keyof typeof sysInfo) => sysInfo[feature] === "1",
  };
}
type Reader = ReturnType<typeof reader>;

/** What is told of a goods below its row. */
function detailsOf(goods: Texts, { isShown, has }: Reader): FieldId[] {
  const hasDates = has("isCanQuality") && isShown("product_time");
  const wanted: [FieldId, boolean][] = [
    ["batch", has("isCanBatch")],
    ["product_time", hasDates],
    ["quality_day", hasDates],
    ["expire_time", hasDates],
    ["serial", has("isCanSerial")],
  ];
  return wanted.filter(([id, may]) => may && isShown(id) && goods[id]).map(([id]) => id);
}

/** The receipt of a saved bill. `now` is the time of printing. */
export function receiptBuffer(kind: ReceiptKind, settings: ReceiptSettings, bill: ReceiptData, now: string) {
  const shape = shapes[kind];
  const read = reader(kind, settings);
  const { isShown, textOf, width, bodyHeight } = read;
  const { goods = [], ...rest } = bill.data;
  const head: Texts = { ...(rest as Texts), ptime: now };

  const job = new PrinterCommand().reset();
  // Rows end in the spaces of their last column: they would begin a line of their own.
  const print = (text: string) => job.print(text.trimEnd());
  const separator = () => {
    job.setSize(1, 1).print(layout.fillLine(width));
    job.setSize(1, bodyHeight);
  };
  const said = (id: FieldId, mark = ":") => textOf(id) + mark + (head[id] ?? "");
  const tellsDue = dues.some(isShown);
  const isNeeded = (id: FieldId) =>
    tellsDue && differences.includes(id) && read.isOpen(id) && Number(head[id] ?? 0) !== 0;
  /** Whether there was anything to print. */
  const labels = (ids: readonly FieldId[], mark?: string) => {
    const shown = ids.filter((id) => isShown(id) || isNeeded(id));
    for (const id of shown) print(said(id, mark));
    return shown.length > 0;
  };

  job.setAlign("ct").setSize(1, 2);
  print(isShown("hearder") ? textOf("hearder") : "");
  separator();
  job.setAlign("lt");
  labels([shape.partner, "user", "number"], ": ");
  labels(["time", ...(!shape.asksForSalesmen || read.has("isCanSalesman") ? (["salesman"] as const) : [])], "：");

  separator();
  const sizes = bill.isPf === "1" ? (bill.tHeadArr ?? []) : [];
  const table = goodsTable(goods, sizes, { isShown, textOf, width, closesUp: shape.closesUp });
  print(table.heading);
  for (const one of goods) {
    for (const line of table.linesOf(one)) print(line);
    for (const id of detailsOf(one, read)) print(`${textOf(id)}: ${one[id]}`);
  }
  separator();

  if (isShown("allTotal")) {
    const nums = isShown("nums");
    const total = isShown("total");
    const sums = ["", nums ? (head.allnum ?? "") : "", layout.NARROW, total ? (head.alltotal ?? "") : ""];
    print(nums || total ? layout.inlinetitle([textOf("allTotal"), ...sums], width) : "");
  }
  job.println();
  if (labels(amounts)) separator();

  job.setBold(true);
  const groups = shape.arrears.filter((ids) => ids.some(isShown));
  for (const ids of groups) {
    if (width === 32 || ids.length === 1) labels(ids);
    else {
      const [left = "", right = ""] = ids.map((id) => (isShown(id) ? said(id) : ""));
      print(layout.inline(left, right, width));
    }
  }
  job.setBold(false);
  if (groups.length) separator();

  if (labels(["account", "data"])) separator();
  if (shape.delivery.length) {
    labels(shape.delivery);
    job.println();
  }
  if (labels(["mname", "mtel", "maddress", "ptime"])) job.println();
  if (isShown("footer")) {
    job.setAlign("ct");
    print(textOf("footer"));
    job.println();
  }
  job.setSize(1, 1).println().println();

  const pictures = hexToBinary(settings.printImgStr ?? "");
  if (!pictures.length) job.cut("full");
  return Uint8Array.from([...job.arr, ...pictures]);
}

const testWords = {
  reSale: {
    title: "销售退货单",
    partner: "客户: 某某",
    lines: ["应退金额：100%", "实退金额：100%", "累计应收欠款：100%"],
  },
  purchase: {
    title: "进货单",
    partner: "供应商: 某某",
    lines: ["应付金额：100%", "实付金额：100%", "累计应付欠款：100%"],
  },
};

/** Shows that a printer prints; of the settings it only needs the width. */
export function testBuffer(kind: ReceiptKind, settings: ReceiptSettings) {
  const job = new PrinterCommand().reset();
  if (kind === "sale") return job.println().barcode("698800123456").println().cut("full").buffer;

  const { width } = reader(kind, settings);
  const { title, partner, lines } = testWords[kind];
  const print = (...texts: string[]) => texts.forEach((text) => job.print(text.trimEnd()));
  const separator = () => print(layout.fillLine(width));
  job.println().setAlign("ct").setSize(2, 2).print(title).setSize(1, 1);
  separator();
  job.setAlign("lt");
  print(partner, "单号：管理员", "日期：2020-15-17");
  separator();
  print(
    layout.inlinetitle(["商品", "单位", "数量", "单价", "金额"], width),
    layout.inlinetitle(["测试商品测试商品测试商品测", "个", "2", "230.00", "230.00"], width),
  );
  separator();
  print(layout.inlinetitle(["合计", "", "2", "", "210"], width), "", ...lines);
  print(...["结算账户", "备注", "店铺名称", "店铺电话", "店铺地址", "打印时间"].map((name) => `${name}：100%`));
  job.setAlign("ct");
  print("", "谢谢惠顾！", "");
  return job.cut("full").buffer;
}
