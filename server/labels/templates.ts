/*
 * Builds the two label templates from their measures, as printer commands with places left open
 * for values. A single function lays out both sizes, so they differ only in the measures given at
 * the end. Each template is stored with the room for its bars, by which the reader of goods
 * chooses between the wide and the fine ones.
 */
import type { LabelCommandItem, LabelTemplate } from "../../contract/labels/job";
import { DOTS_A_MM } from "../../contract/labels/label";

/** What a label says of its goods. */
export type LabelField = "name" | "detail" | "price" | "code" | "longCode";

export interface LabelItem extends LabelCommandItem {
  field?: LabelField;
  /** Further lines would run over what stands below. */
  lines?: number;
}
interface Template extends LabelTemplate {
  main: LabelItem[];
}
export interface StoredLabel {
  id: string;
  name: string;
  template: Template;
  /** Dots that bars may take. */
  barRoom: number;
}

/**
 * In dots, kept free on the left and on the right.
 */
const MARGIN = 16;

interface Look {
  /** In millimetres. */
  width: number;
  height: number;
  /** How much larger than the rest the price is. */
  priceSize: 1 | 2;
  /** Of the bars, in dots. */
  barHeight: number;
}

function label({ width, height, priceSize, barHeight }: Look): Pick<StoredLabel, "template" | "barRoom"> {
  const room = width * DOTS_A_MM - 2 * MARGIN;
  // The command exists twice: with its top filled in, and with the top left open for text that is
  // placed elsewhere.
  const text = (field: LabelField, top: number, lines: number, size = 1): LabelItem => {
    const line = (y: number | string) => `TEXT ${MARGIN},${y},"TSS24.BF2",0,${size},${size},"{$val}"`;
    // Commands count in dots but wrapping counts in points, 72 to an inch. A room of 36 mm gives
    // 102.05, rounded up to 103.
    const points = Math.ceil((room / DOTS_A_MM / 25.4) * 72);
    return { type: "text", field, cmd: line(top), cmdTpl: line("{$top}"), top, width: points, size, lines };
  };
  // Placed from the bottom edge, with 42 dots left beneath the bars. Both bar fields take the same
  // spot, which works because at most one of them is filled.
  const bars = (field: LabelField, narrow: number): LabelItem => ({
    type: "barcode",
    field,
    cmd: `BARCODE ${MARGIN},${height * DOTS_A_MM - barHeight - 42},"128",${barHeight},1,0,${narrow},${2 * narrow},"{$val}"`,
  });
  const template: Template = {
    start: [`SIZE ${width} mm,${height} mm`, "GAP 2 mm,0 mm", "DIRECTION 0,0"].map((cmd) => ({ cmd })),
    main: [
      { type: "direct", cmd: "CLS" },
      text("name", 10, 2),
      text("detail", 80, 1),
      text("price", 110, 1, priceSize),
      bars("code", 2),
      bars("longCode", 1),
      { type: "direct", cmd: "PRINT 1", isOutput: "1" },
    ],
  };
  return { template, barRoom: room };
}

/**
 * The first one is listed apart from the rest as regards is_def, so the order matters. Ids are
 * text because they are compared with tplId as posted.
 */
export const labelTemplates: StoredLabel[] = [
  { id: "1", name: "标准标签 40×30", ...label({ width: 40, height: 30, priceSize: 1, barHeight: 56 }) },
  { id: "2", name: "大号标签 60×40", ...label({ width: 60, height: 40, priceSize: 2, barHeight: 90 }) },
];
