import { randomUUID } from "node:crypto";
import { addedAmount } from "../../contract/addedAmount";
import { EMPTY_BATCH, type BillLine, type LineOrigin } from "../../contract/bills";
import type { exact } from "../../contract/decimal";
import { thumbOf } from "../../contract/picture";
import type { BillHead, GoodsBill, GoodsBillHead, KeptFields } from "../../contract/replies/loadedBills";
import type { Db, Row } from "../db/database";
import { picturesOf, unitChoice } from "../goods/rows";
import { findGoods, itemName } from "../goods/store";
import { named } from "../records/names";
import { linesOf, type BillRow, type LineRow } from "./bill";
import { amountOf, sumOf } from "./figures";
import { goodsBillFacts } from "./kinds";
import { depositFree, depositOpen, offerOf, sourceOf } from "./orders";
import { itemKey } from "./taken";

export const approval = (approved: number) => ({ nod: approved, name: approved ? "已审核" : "未审核" });

/** A line as the screens hold it: the goods as they are now, the rest as it was saved. */
export function showLine(db: Db, line: LineRow) {
  const stored = findGoods(db, line.goods);
  const { name, number, spec, location, quality_day, is_package, open_multi_unit, brand, imgs } = stored.goods;
  const attrStr = itemName(stored, line.attr);
  const { img, imgBig } = picturesOf(imgs);
  const [base] = stored.units;
  return {
    ...(JSON.parse(line.posted) as object),
    name,
    number,
    spec,
    location,
    quality_day,
    is_package,
    open_multi_unit,
    attrStr,
    subName: attrStr,
    img,
    imgBig,
    brandName: named(db, "brand", brand)?.name ?? "",
    uuid: randomUUID(),
    classId: line.bill,
    infoId: line.id,
    goods: line.goods,
    attr: line.attr || -1,
    attrId: line.attr || "",
    unit: line.unit ?? "",
    unitName: named(db, "unit", line.unit)?.name ?? "",
    unitinfo: base ? { id: base.id, name: base.name } : null,
    multi_unit_info: open_multi_unit ? unitChoice(stored) : null,
    warehouse: line.warehouse ?? "",
    warehouseDis: named(db, "warehouse", line.warehouse)?.name ?? "",
    batch: line.empty_batch ? EMPTY_BATCH : line.batch,
    product_time_str: line.product_time,
    serial: line.serial,
    nums: line.nums,
    nums1: line.nums1,
    price: line.price,
    discount: line.discount,
    discountprice: line.discountprice,
    total: line.total,
    tax_price: line.tax_price ?? undefined,
    tax_rate: line.tax_rate ?? undefined,
    tax: line.tax ?? undefined,
    tax_total: line.tax_total ?? undefined,
    tax_discountprice: line.tax_discountprice ?? undefined,
    zp: line.zp ? "1" : "0",
    data: line.data,
  } satisfies BillLine;
}

const pictures = (files: string) => {
  const big = files.split(",").filter(Boolean);
  return { file: files, fileThumb: big[0] ? thumbOf(big[0]) : "", filesThumbArr: big.map(thumbOf), filesBigArr: big };
};

/** With every field, also those that not each bill has: none that the contract names is forgotten. */
export type Whole<Head> = { [Name in keyof Required<Head>]: Head[Name] };

export const showCommon = (db: Db, bill: BillRow): Whole<BillHead> => ({
  id: bill.id,
  number: bill.number,
  time: bill.time,
  data: bill.data,
  type: approval(bill.approved),
  userinfo: named(db, "user", bill.user),
  version: bill.version,
  ...pictures(bill.files),
});

/** The items travel as the text that the next save posts again. */
function expensesOf(db: Db, bill: number) {
  const items = db.all<Row & { money: string }>(
    "SELECT type, account, money, data FROM bill_expense WHERE bill = ? ORDER BY place",
    bill,
  );
  return {
    other_cost: sumOf(items.map(({ money }) => money)).toFixed(),
    other_costJson: items.length ? JSON.stringify(items) : "",
  };
}

/** The head's amounts, partners and words. */
export function showHead(
  db: Db,
  bill: BillRow,
): KeptFields & Whole<Omit<GoodsBillHead, keyof BillHead | keyof KeptFields>> {
  const { kind } = bill;
  const facts = goodsBillFacts(kind);
  const partner = facts?.partner;
  const source = sourceOf(db, bill);
  const expenses = facts?.expenses && expensesOf(db, bill.id);
  const { total, discount, cost, actual, deposit, total_sum, money, balance, integral_val } = bill;
  return {
    ...(JSON.parse(bill.posted) as KeptFields),
    customerinfo: partner === "customer" ? named(db, "customer", bill.customer) : undefined,
    supplierinfo: partner === "supplier" ? named(db, "supplier", bill.supplier) : undefined,
    accountinfo: facts?.pays && named(db, "account", bill.account),
    salesmaninfo: partner === "customer" ? named(db, "salesman", bill.salesman) : undefined,
    warehouseinfo: named(db, "warehouse", bill.warehouse),
    total,
    discount,
    cost,
    actual,
    deposit,
    total_sum,
    money,
    balance,
    integral_val,
    depositSup: facts?.due === "worked" ? depositOpen(db, bill) : undefined,
    depositFree: facts?.due === "worked" ? depositFree(db, bill) : undefined,
    agreed: source && { total: source.total, discount: source.discount },
    sale_id: kind === "reSale" ? (bill.source ?? undefined) : undefined,
    priceType: bill.price_type,
    other_cost: expenses?.other_cost,
    other_costJson: expenses?.other_costJson,
    isBySor: kind === "sale" ? Number(!!source) : undefined,
    sorNumber: kind === "sale" ? (source?.number ?? "") : undefined,
    isByBor: kind === "purchase" ? Number(!!source) : undefined,
    borNumber: kind === "purchase" ? (source?.number ?? "") : undefined,
    state: facts?.states && bill.state,
    is_stop: facts?.states && bill.is_stop,
    pagetype: facts?.pagetypes && { nod: bill.pagetype, name: facts.pagetypes[bill.pagetype] },
  };
}

export const showLines = (lines: BillLine[], hasTax = true) => ({
  chooseList: lines,
  totalNums: sumOf(lines.map(({ nums }) => nums)).toFixed(),
  totalPrice: sumOf(lines.map((line) => (hasTax ? line.tax_total : null) ?? line.total)).toFixed(),
});

/** What is told of a line whose goods stand among those that another bill had left. */
export function originOf(origin: LineOrigin, left: readonly LineRow[]) {
  const totals = new Map<string, ReturnType<typeof exact>>();
  for (const line of left) totals.set(itemKey(line), amountOf(line).plus(totals.get(itemKey(line)) ?? 0));
  return (line: LineRow): Pick<BillLine, "origin" | "originTotal"> => {
    const total = totals.get(itemKey(line));
    return total ? { origin, originTotal: total.toFixed() } : {};
  };
}

type Made = Pick<BillRow, "id" | "source">;

/** What a bill's source had left when the bill was made. */
const leftFor = (db: Db, { id, source }: Made): LineRow[] =>
  source ? offerOf(db, { id: source }, id).lines.map(({ line, left }) => ({ ...line, ...left })) : [];

/** What goods of a saved bill cost that its source had not left for it. */
export function addedTo(db: Db, bill: Made, places: number): number {
  const tellOrigin = originOf("taken", leftFor(db, bill));
  const lines = linesOf(db, bill.id).map((line) => ({ ...line, ...tellOrigin(line) }));
  return addedAmount(lines, places);
}

export function loadGoodsBill(db: Db, bill: BillRow): Omit<GoodsBill, "shareStr"> {
  const lines = linesOf(db, bill.id);
  const tellOrigin = originOf("taken", leftFor(db, bill));
  const show = (line: LineRow): BillLine => ({ ...showLine(db, line), ...tellOrigin(line) });
  const shown = (made: 0 | 1) => lines.filter((line) => line.made === made).map(show);
  const isMade = goodsBillFacts(bill.kind)?.goods === "made";
  const made = isMade ? showLines(shown(1), false) : undefined;
  const used = showLines(shown(0), !isMade);
  return {
    class: { ...showCommon(db, bill), ...showHead(db, { ...bill, total: used.totalPrice }) },
    ...used,
    chooseList1: made?.chooseList,
    totalNums1: made?.totalNums,
    totalPrice1: made?.totalPrice,
    warehouseInfo:
      isMade || bill.to_warehouse
        ? { info: named(db, "warehouse", bill.warehouse), toInfo: named(db, "warehouse", bill.to_warehouse) }
        : undefined,
  };
}
