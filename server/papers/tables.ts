import type { BillLine } from "../../contract/bills";
import type { SettledBill } from "../../contract/replies/loadedBills";
import { exact, type Decimal } from "../../contract/decimal";
import type { Writers } from "../calls/texts";
import { linesOf } from "../bills/bill";
import { amountOf, sumOf } from "../bills/figures";
import { showLine } from "../bills/load";
import type { Db } from "../db/database";
import type { Column, Table } from "./columns";

interface LineColumn<Line> extends Column {
  of: (line: Line) => string;
  /** Where the column adds up to something. */
  sum?: string;
}

const text = (value: unknown) => (value === undefined || value === null ? "" : String(value));

function tableOf<Line>(lines: readonly Line[], columns: readonly LineColumn<Line>[], caption?: string): Table {
  return {
    caption,
    columns: [...columns],
    rows: lines.map((line) => columns.map(({ of }) => of(line))),
    sums: columns.map(({ sum = "" }, index) => (index ? sum : "合计")),
  };
}

/** Only where a line has something to say: the names need the room. */
const words = <Line>(lines: readonly Line[], title: string, width: number, of: (line: Line) => string) =>
  lines.some(of) ? [{ title, width, of }] : [];
const nameOf = (line: BillLine) => line.name + (line.attrStr ? ` / ${line.attrStr}` : "");

interface Told {
  write: Writers;
  hasPrices: boolean;
  isShort: boolean;
  /** What goods are worth that become others knows no tax. */
  hasTax: boolean;
}

export const lineAmount = (line: BillLine, hasTax: boolean) =>
  amountOf({ total: text(line.total), tax_total: hasTax && line.tax_total ? text(line.tax_total) : null });

/** The goods of a bill, each at what one of them and all of them cost its reader. */
export function goodsTable(lines: readonly BillLine[], told: Told, caption?: string): Table {
  const { hasPrices, isShort, hasTax } = told;
  const { money, quantity } = told.write;
  const right = true as const;
  const price = (line: BillLine) => (hasTax && line.tax_discountprice) || line.discountprice;
  const sum = (of: (line: BillLine) => Decimal) => sumOf(lines.map(of)).toFixed();
  const columns: LineColumn<BillLine>[] = [
    { title: "商品", width: 9, of: nameOf },
    ...(isShort ? [] : words(lines, "规格", 5, (line) => text(line.spec))),
    {
      title: "数量",
      width: 4,
      right,
      sum: quantity(sum((line) => line.nums)),
      of: (line) => `${quantity(line.nums)}${line.unitName}`,
    },
    ...(hasPrices && !isShort ? [{ title: "单价", width: 4, right, of: (line: BillLine) => money(price(line)) }] : []),
    ...(hasPrices
      ? [
          {
            title: "金额",
            width: 5,
            right,
            sum: money(sum((line) => lineAmount(line, hasTax))),
            of: (line: BillLine) => money(lineAmount(line, hasTax).toFixed()),
          },
        ]
      : []),
    ...(isShort ? [] : words(lines, "备注", 4, (line) => text(line.data))),
  ];
  return tableOf(lines, columns, caption);
}

/** `difference`: how much more or less was found than the books said. */
export type CountedLine = BillLine & { difference: string };

/** A count keeps its lines beside the record of the counting, and what came of them in the books. */
export function countedLines(db: Db, bill: number): CountedLine[] {
  const rows = db.all<{ line: number; amount: string }>(
    "SELECT line, decimal(sum(amount)) AS amount FROM book_stock WHERE bill = ? AND module = 'roomCheck' GROUP BY line",
    bill,
  );
  const differences = new Map(rows.map(({ line, amount }) => [line, amount]));
  return linesOf(db, bill).map((line) => ({ ...showLine(db, line), difference: differences.get(line.place) ?? "0" }));
}

/** What the books said, what lay there, and the difference. */
export function countTable(lines: readonly CountedLine[], { quantity }: Writers): Table {
  const book = (line: CountedLine) => exact(line.nums).minus(line.difference);
  const figure = (title: string, of: (line: CountedLine) => Decimal) => ({
    title,
    width: 4,
    right: true as const,
    sum: quantity(sumOf(lines.map(of)).toFixed()),
    of: (line: CountedLine) => quantity(exact(of(line)).toFixed()),
  });
  return tableOf(lines, [
    { title: "商品", width: 9, of: nameOf },
    ...words(lines, "规格", 5, (line) => text(line.spec)),
    ...words(lines, "批次", 5, (line) => [line.batch, line.product_time_str].filter(Boolean).join(" ")),
    ...words(lines, "单位", 2, (line) => line.unitName),
    figure("账面数量", book),
    figure("实盘数量", (line) => line.nums),
    figure("盈亏数量", (line) => line.difference),
    ...words(lines, "备注", 4, (line) => text(line.data)),
  ]);
}

/** One side of a write-off: advances, or the bills that they pay. */
export const settledTable = (rows: readonly SettledBill[], { money }: Writers, caption: string): Table =>
  tableOf(
    rows,
    [
      { title: "单据类型", width: 5, of: ({ type }) => type.name },
      { title: "单号", width: 8, of: ({ number }) => number },
      {
        title: "本次核销",
        width: 5,
        right: true,
        sum: money(sumOf(rows.map(({ hx_cur }) => hx_cur)).toFixed()),
        of: ({ hx_cur }) => money(hx_cur),
      },
    ],
    caption,
  );
