/*
 * Turns a drawn bill back into rows of words, whether it comes as SVG text or as the bytes of a
 * PDF, and checks that its figures agree. Both readers collect words with their coordinates and
 * let `linesOf` put them in reading order. The rows then go to `checkBill`, which verifies the
 * goods table and passes the labelled figures below it through `factsIn` to `addUp`.
 */
import { inflateSync } from "node:zlib";
import { expect } from "vitest";

interface Word {
  x: number;
  y: number;
  text: string;
}

/** Words on one height are a line, read from the left. */
function linesOf(words: Word[]): string[][] {
  const heights = [...new Set(words.map(({ y }) => y))].toSorted((a, b) => a - b);
  return heights.map((y) =>
    words
      .filter((word) => word.y === y)
      .toSorted((a, b) => a.x - b.x)
      .map(({ text }) => text),
  );
}

export const readPicture = (svg: string) =>
  linesOf(
    [...svg.matchAll(/<text x="([\d.]+)" y="([\d.]+)"[^>]*>([^<]*)</g)].map(([, x, y, text]) => ({
      x: Number(x),
      y: Number(y),
      text: text!,
    })),
  );

/**
 * Latin-1 gives one character per byte, so an index in the text is also an offset in the file. PDF
 * heights grow upwards, hence the minus sign on y that puts the top line first.
 */
export function readPdf(file: Buffer): string[][] {
  const text = file.toString("latin1");
  return [...text.matchAll(/stream\n/g)].flatMap(({ index }) => {
    // "endstream" before a newline matches as well, and no content follows it.
    if (text.slice(index - 3, index) === "end") return [];
    const content = inflateSync(file.subarray(index + 7)).toString();
    return linesOf(
      [...content.matchAll(/([\d.]+) ([\d.]+) Td (.*) ET/g)].map(([, x, y, runs]) => ({
        x: Number(x),
        y: -Number(y),
        text: [...runs!.matchAll(/\/(\w) [\d.]+ Tf <(\w*)>/g)]
          .map(([, font, hex]) => {
            // Runs in font C have the high byte of each pair first, while Node decodes UTF-16 with
            // the low byte first. `swap16` turns the pairs round and throws on an odd number of
            // bytes.
            const bytes = Buffer.from(hex!, "hex");
            return font === "C" ? bytes.swap16().toString("utf16le") : bytes.toString("latin1");
          })
          .join(""),
      })),
    );
  });
}

const figureOf = (text: string) => Number(/^-?\d+(\.\d+)?/.exec(text)?.[0] ?? Number.NaN);
const figuresIn = (cells: readonly string[]) => cells.map(figureOf).filter((figure) => !Number.isNaN(figure));
const same = (a: number, b: number) => Math.abs(a - b) < 0.006;

const added = ["其他费用", "上期结余", "期初欠款", "增加应收欠款", "赠送金额"];
const taken = ["扣除定金", "余额抵扣", "定金", "收回欠款", "优惠", "优惠金额"];
const paid = ["本次收款", "本次付款", "本次退款", "合计实收", "实退金额", "实付金额"];
const reached = ["本单应收", "本单应付", "本单应退", "总计金额", "应收金额", "应退金额", "应付金额"];
const left = ["本单欠款", "本单未退", "余款", "期末欠款金额"];

/** Reads on from a sum as its customer does. Gives what is open at the end, and throws where a figure is unexplained. */
export function addUp(facts: readonly (readonly [label: string, figure: number])[], sum = 0): number {
  // With a sum of 100, 优惠 10 leaves 90, 本单应收 90 is merely compared, 本次收款 50 leaves 40, and 本单欠款 40
  // agrees, so 40 is returned. A list that ends on a payment has to come out at 0.
  let open = sum;
  for (const [label, figure] of facts) {
    if (added.includes(label)) open += figure;
    else if (taken.includes(label) || paid.includes(label)) open -= figure;
    else if (label === "折后金额") open = figure;
    else if (![...reached, ...left].includes(label)) throw new Error(`What is ${label}?`);
    else if (!same(open, figure)) throw new Error(`${label} is ${figure}, not ${open.toFixed(2)}`);
  }
  const last = facts.at(-1)?.[0] ?? "";
  if (!left.includes(last) && !reached.includes(last) && !same(open, 0)) throw new Error(`${open} is left unsaid`);
  return open;
}

export const factsIn = (lines: readonly string[][]) =>
  lines.flat().flatMap((text) => {
    const [, label, figure] = /^([^：:]+)[：:](-?\d+\.\d+)$/.exec(text) ?? [];
    return label ? [[label, Number(figure)] as const] : [];
  });

/** Each line is its quantity times its price, the last one their sum, and what follows goes on from there. */
export function checkBill(lines: readonly string[][]): number {
  const start = lines.findIndex((cells) => cells.includes("金额"));
  const end = lines.findIndex(([first], index) => index > start && first === "合计");
  const rows = lines.slice(start + 1, end).map(figuresIn);
  // Digits at the start of a name count as a figure too: "500ml", 2, 3.50, 7.00 gives four, and
  // the last three are quantity, price and amount.
  const amounts = rows.filter(({ length }) => length >= 3).map((figures) => figures.slice(-3));
  expect(amounts.length).toBeGreaterThan(0);
  for (const [count, price, amount] of amounts) expect(count! * price!).toBeCloseTo(amount!, 2);
  const sum = figuresIn(lines[end]!).at(-1)!;
  expect(amounts.reduce((all, [, , amount]) => all + amount!, 0)).toBeCloseTo(sum, 2);
  return addUp(factsIn(lines.slice(end + 1)), sum);
}
