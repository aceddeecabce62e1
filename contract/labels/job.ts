import { chunkStr } from "../receipt/layout";

type Id = string | number;

/** Goods of a job, or one of their items, with the copies of each label. */
export interface LabelPrintEntry {
  id: Id;
  /** 0: the goods as a whole, with all their items. */
  aid: Id;
  nums: Id;
}

/** A command of a label; `{$val}` and `{$top}` stand for what differs. */
export interface LabelCommandItem {
  type: string;
  cmd: string;
  /** "1": takes the copies. */
  isOutput?: Id;
  field?: string;
  title?: string;
  /** For each line of a text that does not fit on one. */
  cmdTpl?: string;
  /** In dots; `width` is in points. */
  top?: Id;
  width?: Id;
  size?: Id;
}
export interface LabelTemplate {
  /** Once a job. */
  start?: { cmd: string }[];
  /** Once a label. */
  main?: LabelCommandItem[];
}

export type LabelGoods = Record<string, string | number | null | undefined> & { id: Id; attr_id: Id; stock: Id };

export interface LabelJob {
  entries: readonly LabelPrintEntry[];
  /** The entries name items of goods, not whole goods. */
  byItem: boolean;
  /** As many as there are in stock, whatever the entries say. */
  byStock: boolean;
}

/** A value must not end its quotes, and so command the printer. */
const quoted = (text: string) => text.replace(/\p{Cc}/gu, " ").replaceAll('"', '\\["]');

const fill = (command: string, values: { val: string; top?: number }) =>
  command.replace(/\{\$(val|top)\}/g, (place, name: "val" | "top") =>
    name === "val" ? quoted(values.val) : String(values.top ?? place),
  );

const same = (one: Id, other: Id) => String(one || "") === String(other || "");

export const wholeCopies = (nums: unknown) => Math.max(0, Math.trunc(Number(nums)) || 0);

function copiesOf(goods: LabelGoods, { entries, byItem, byStock }: LabelJob): number {
  if (byStock) return wholeCopies(goods.stock);
  return wholeCopies(entries.find(({ id, aid }) => same(id, goods.id) && (!byItem || same(aid, goods.attr_id)))?.nums);
}

function textLines({ title = "", cmd, cmdTpl = "", size, width, top }: LabelCommandItem, value: string | number) {
  const val = `${title}${value}`;
  const lines = typeof value === "number" && !title ? true : chunkStr(val, Number(size), Number(width), Number(top));
  return lines === true ? [fill(cmd, { val })] : lines.map((line) => fill(cmdTpl, { val: line.str, top: line.top }));
}

function commandsOf(goods: LabelGoods, item: LabelCommandItem, copies: number): string[] {
  const value = (item.field && goods[item.field]) ?? "";
  if (item.type === "text") return textLines(item, value);
  if (item.type === "barcode") return value ? [fill(item.cmd, { val: String(value) })] : [];
  const takesCopies = item.type === "direct" && String(item.isOutput) === "1" && item.cmd === "PRINT 1";
  return [takesCopies ? `PRINT ${copies}` : item.cmd];
}

/** The commands that print a job, line by line. */
export function labelLines(template: LabelTemplate, goodsList: readonly LabelGoods[], job: LabelJob): string[] {
  const labels = goodsList.flatMap((goods) => {
    const copies = copiesOf(goods, job);
    return copies ? (template.main ?? []).flatMap((item) => commandsOf(goods, item, copies)) : [];
  });
  return [...(template.start ?? []).map(({ cmd }) => cmd), ...labels];
}
