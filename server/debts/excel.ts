/*
 * Builds the spreadsheet of a partner's statement for one period. The figures at the top come from
 * headOf and formulaOf, the rows below from the same book through allEntries, which knows no
 * pages, so the file holds the whole period. Amounts arrive as written text and become numbers:
 * "43.32" turns into 43.32 with the format 0.00.
 */
import type { Partner } from "../../contract/bills";
import { moveTitles } from "../../contract/ledgers";
import writeExcel, { type Row, type SheetData } from "write-excel-file/node";
import type { Call, FileAnswer } from "../calls/call";
import { allEntries, entriesOf, entryWriter, type DebtRow } from "./ledger";
import type { TimeSpan } from "./period";
import { formulaOf, headOf } from "./statement";

const words = {
  customer: { title: "客户", due: "应收", paid: "实收" },
  supplier: { title: "供应商", due: "应付", paid: "实付" },
} as const;

/** With the places that the company writes. */
const amount = (value: string) => ({
  value: Number(value),
  type: Number,
  format: value.replace(/^-?\d+/, "0").replace(/\d/g, "0"),
});
/** Control characters would leave a file that no spreadsheet opens. */
const text = (value: string) => ({ value: value.replace(/\p{Cc}/gu, " "), type: String });
const strong = (value: string) => ({ ...text(value), fontWeight: "bold" as const });

interface Wanted {
  partner: Partner;
  party: number;
  period: TimeSpan;
  orderAsc?: string;
  /** With the arrears after each bill. */
  hasBalance: boolean;
}

/** A statement as a spreadsheet: its figures, and below them each bill that made them. */
export async function statementFile(call: Call, wanted: Wanted): Promise<FileAnswer> {
  const { partner, party, period, orderAsc, hasBalance } = wanted;
  const { title, due, paid } = words[partner];
  // Comes before the rows are read, so an unknown partner is refused without building anything.
  const head = headOf(call, partner, party, period);
  const { running } = entryWriter(call);
  // Headings, the cells of rowOf and the widths match by position alone; a new column has to go
  // into all three at the same place.
  const columns = [
    "单据类型",
    "单号",
    "时间",
    "摘要",
    due,
    paid,
    "优惠",
    "本单欠款",
    ...(hasBalance ? ["当前欠款"] : []),
  ];
  const rowOf = (entry: DebtRow): Row => {
    // The signs let a row add up: a receipt of 340 with 1.50 discount reads 0 - 340 - 1.50 =
    // -341.50.
    const { or, settled, yh, left, dqqk } = running(entry);
    const texts = [moveTitles[entry.type] ?? "", entry.number, entry.time, entry.shorttitle];
    return [...texts.map(text), ...[or, settled, yh, left, ...(hasBalance ? [dqqk] : [])].map(amount)];
  };
  const sheet: SheetData = [
    [strong("电子对账单")],
    [text(title), text(head.name)],
    [text("账单周期"), text(head.theStr)],
    ...formulaOf(partner, period, head).map(([label, value]): Row => [text(label), amount(value)]),
    [],
    columns.map(strong),
    ...allEntries(call.db, entriesOf(partner, party, period, orderAsc)).map(rowOf),
  ];
  // The ninth width is for the balance, which not every statement has.
  const widths = [14, 22, 20, 30, 12, 12, 12, 12, 12].map((width) => ({ width }));
  const file = await writeExcel(sheet, { sheet: "对账单", columns: widths }).toBuffer();
  return {
    file: new Uint8Array(file),
    type: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
    name: `对账单-${head.name}.xlsx`,
  };
}
