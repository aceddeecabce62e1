import { measure, type Mark } from "./paper";
import { svg } from "./svg";

const titles = new Map([
  ["sale", "销售电子单据"],
  ["reSale", "销售退货电子单据"],
  ["receivableArrears", "电子对账单"],
  ["payArrears", "电子对账单"],
]);
/** What a card says of a bill, and of a statement, in its order. */
const labels = {
  bill: { customer: "客户", number: "单号", time: "日期", nums: "数量", money: "金额" },
  statement: { customer: "客户", time: "日期", begin: "期初欠款", increaseArrears: "增加欠款", arrears: "欠款合计" },
};

const width = 250;
const height = 200;
/** More of the narrowest letters have no room on it. */
const MOST_LETTERS = 100;

function cut(text: string, room: number, size: number): string {
  if (measure(text, size) <= room) return text;
  let short = text;
  while (short && measure(`${short}…`, size) > room) short = short.slice(0, -1);
  return `${short}…`;
}

/** The picture of a shared card. It draws the words of its address, and reads no records. */
export function shareCard(query: Record<string, string>): string {
  const values = Object.fromEntries(Object.entries(query).map(([name, text]) => [name, text.slice(0, MOST_LETTERS)]));
  const { module = "", beginText = "", beginArrears = "" } = values;
  const isStatement = !!values.arrears;
  values.begin = beginArrears;
  const names = {
    ...(isStatement ? labels.statement : labels.bill),
    ...(beginText && { begin: beginText }),
  };
  const rows = Object.entries(names).filter(([name]) => values[name]);
  const marks: Mark[] = [
    { x: 16, y: 34, text: titles.get(module) ?? "电子单据", size: 18, bold: true },
    { x: 16, y: 46, line: width - 32 },
    ...rows.flatMap(([name, label], index): Mark[] => [
      { x: 16, y: 72 + index * 26, text: cut(label, 60, 13), size: 13 },
      { x: width - 16, y: 72 + index * 26, text: cut(values[name]!, width - 100, 13), size: 13, to: "right" },
    ]),
  ];
  return svg({ width, height, marks });
}
