import type { FieldId } from "./fields";
import * as layout from "./layout";

export type Texts = Partial<Record<string, string>>;

/** A size that the bill holds: each goods has its pieces under `field`. */
export interface Size {
  title: string;
  field: string;
}

/** What the company and the kind of bill have decided. */
interface Look {
  isShown: (id: FieldId) => boolean;
  textOf: (id: FieldId) => string;
  /** Columns of a line. */
  width: number;
  /** Hidden columns leave no room. */
  closesUp: boolean;
}

const NAME_WEIGHT = 8;
const SIZE_WEIGHT = 5;
const columns = [
  { id: "nums", weight: 5 },
  { id: "price", weight: 7 },
  { id: "discount", weight: 5 },
  { id: "discountPrice", weight: 7 },
  { id: "total", weight: 7 },
] as const satisfies { id: FieldId; weight: number }[];

/** The cells of a row after its name. */
interface Cells {
  sizes: readonly string[];
  figures: readonly string[];
}

const widest = (texts: readonly string[]) => texts.reduce((most, text) => Math.max(most, layout.displayWidth(text)), 0);

/** Heading and rows of the goods, each as one text. */
export function goodsTable(
  goods: readonly Texts[],
  sizes: readonly Size[],
  { isShown, textOf, width, closesUp }: Look,
) {
  const shown = columns.filter(({ id }) => isShown(id));
  const hasName = isShown("title");

  // Without a word of the discount the price is what one piece came to: times the quantity it is the amount.
  const hidesDiscount = !isShown("discount") && !isShown("discountPrice");
  function valueOf(one: Texts, id: FieldId) {
    const value = one[id] ?? "";
    if (id === "price" && hidesDiscount) return one.discountPrice || value;
    if (id === "nums" && isShown("unit")) return value + (one.unit ?? "");
    return value;
  }

  const headings: Cells = { sizes: sizes.map(({ title }) => title), figures: shown.map(({ id }) => textOf(id)) };
  const cellsOf = (one: Texts): Cells => ({
    sizes: sizes.map(({ field }) => one[field] ?? ""),
    figures: shown.map(({ id }) => valueOf(one, id)),
  });

  const weights = [
    ...(hasName ? [NAME_WEIGHT] : []),
    ...sizes.map(() => SIZE_WEIGHT),
    ...shown.map(({ weight }) => weight),
  ];

  /**
   * Pieces are read by the title above them: titles and pieces leave a space in their columns, and the figures after them
   * have room on the line without pushing them aside.
   */
  function haveSizesRoom() {
    const rows = [headings, ...goods.map(cellsOf)];
    const widestSize = widest(rows.flatMap((cells) => cells.sizes));
    const widestFigures = widest(rows.map(({ figures }) => figures.join(" ")));
    const widths = layout.columnWidths(weights, width);
    const nameWidth = hasName ? widths[0]! : 0;
    const sizeWidth = widths[hasName ? 1 : 0]!;
    const lastSize = nameWidth + sizeWidth * (sizes.length - 1);
    return widestSize < sizeWidth && lastSize + widestSize + 1 + widestFigures < width;
  }
  const hasSizeColumns = sizes.length > 0 && width !== 32 && haveSizesRoom();

  const nameOf = (one: Texts) => {
    const part = (id: FieldId, write = (value: string) => value) => (isShown(id) && one[id] ? write(one[id]) : "");
    const inBrackets = (value: string) => `[${value}]`;
    return [
      part("sortNum", (value) => `${value}.`),
      hasSizeColumns ? "" : part("code", inBrackets),
      part("gnumber", inBrackets),
      part("title"),
      part("spec"),
    ].join("");
  };

  function row(name: string, cells: Cells) {
    const names = hasName ? [name] : [];
    if (hasSizeColumns) return layout.inlinetitleByArr([...names, ...cells.sizes, ...cells.figures], weights, width);
    if (!closesUp) {
      const figureOf = (id: FieldId) => cells.figures[shown.findIndex((column) => column.id === id)] ?? "";
      return layout.inlinetitleSmall([name, figureOf("nums"), figureOf("price"), figureOf("total")], width);
    }
    const texts = [...names, ...cells.figures];
    if (texts.length === 6) return layout.inlinetitleLarge(texts, width);
    if (texts.length === 5) return layout.inlinetitleMid(texts, width);
    return layout.inlinetitleSmall([...texts, "", "", "", ""].slice(0, 4), width);
  }

  /** "S:3  M:5", where the sizes have no columns. */
  function sizeLinesOf(one: Texts): string[] {
    if (hasSizeColumns) return [];
    const sold = sizes.filter(({ field }) => one[field] && Number(one[field]) !== 0);
    const words = sold.map(({ title, field }) => `${title}:${one[field]}`);
    return layout.wordLines(words, width);
  }

  return {
    heading: row(hasName ? textOf("title") : "", headings),
    /** A goods in its columns, and below it what has none. */
    linesOf: (one: Texts) => [row(nameOf(one), cellsOf(one)), ...sizeLinesOf(one)],
  };
}
