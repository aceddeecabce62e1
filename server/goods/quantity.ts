const digits = "零一二三四五六七八九";
const powers: Partial<Record<string, number>> = { 十: 10, 百: 100, 千: 1000, 万: 10_000 };

/** "两百五十" → 250, "半" → 0.5 */
function chineseNumber(text: string): number {
  if (text === "半") return 0.5;
  let sum = 0;
  let digit = 0;
  let last = 1;
  for (const character of text.replaceAll("两", "二").replaceAll("俩", "二")) {
    const power = powers[character];
    if (power) {
      sum += (digit || 1) * power;
      digit = 0;
      last = power;
    } else digit = digits.indexOf(character);
  }
  // "一百二" is 120.
  return sum + (last > 10 && !text.includes("零") ? (digit * last) / 10 : digit);
}

export interface Quantity {
  nums: number;
  unit: string;
  start: number;
  end: number;
}

/** What things are counted in, also where the company has no such unit. Each line is packed into those below it. */
const packing = [
  "公斤 千克 kg 斤",
  "瓶 罐 个 支 把 张 只 块 片 本 根",
  "包 袋 板 卷 条 串 排 捆 扎 筒 双 对",
  "提 盒 套 打 桶 台",
  "箱 件",
].map((line) => line.split(" "));
const sizeOf = (unit: string) =>
  packing.findIndex((line) => line.includes(unit.slice(-1)) || line.includes(unit.toLowerCase()));
export const isWeight = (unit: string) => sizeOf(unit) === 0;

const kilos: Partial<Record<string, number>> = { 公斤: 1, 千克: 1, kg: 1, 斤: 0.5 };
const DOZEN = "打";

/**
 * The same amount in a unit that is there: a dozen is twelve of `single`, 10kg are 20斤. undefined where nothing fits.
 */
export function countedIn(units: readonly string[], { nums, unit }: Pick<Quantity, "nums" | "unit">, single = "") {
  const same = units.find((own) => own.toLowerCase() === unit.toLowerCase());
  if (same !== undefined) return { nums, unit: same };
  if (unit === DOZEN) return { nums: nums * 12, unit: single };
  const weighed = units.find((own) => kilos[own.toLowerCase()]);
  const weight = kilos[unit.toLowerCase()];
  return weight && weighed ? { nums: (nums * weight) / kilos[weighed.toLowerCase()]!, unit: weighed } : undefined;
}

const escaped = (text: string) => text.replaceAll(/[$()*+.?[\\\]^{|}]/g, "\\$&");
export const unitPattern = (companyUnits: readonly string[]) =>
  [...new Set([...companyUnits.filter(Boolean), ...packing.flat()])]
    .toSorted((a, b) => b.length - a.length)
    .map(escaped)
    .join("|");

/** Finds "5箱" and "两斤半", but neither "6瓶装", "100个/包", "2-3瓶" nor the "一包" of "统一包子". */
export function quantityFinder(units: string) {
  const number = "(\\d{1,7}(?:\\.\\d{1,4})?|[零一二两俩三四五六七八九十百千万]+|半)";
  const pattern = `(?<![\\d.]|\\d[-~到至]|[统唯第每])${number}\\s*(${units})(半(?!\\s*(?:${units})))?(?!装|套|\\s*/\\s*(?:${units})(?!\\p{L}))`;
  return (text: string): Quantity[] => {
    const found = [...text.matchAll(new RegExp(pattern, "giu"))].map(
      ({ 0: all, 1: count = "", 2: unit = "", ...match }) => ({
        nums: (/\d/.test(count) ? Number(count) : chineseNumber(count)) + (match[3] ? 0.5 : 0),
        unit,
        start: match.index,
        end: match.index + all.length,
      }),
    );
    // "创可贴100片2盒": what is packed into the next one is a size, and so is the weight of "大米10kg×2".
    return found.filter(({ unit, end }, at) => {
      const next = found[at + 1];
      if (isWeight(unit) && /^\s*[x×*]\s*\d/iu.test(text.slice(end))) return false;
      return !next || text.slice(end, next.start).trim() || sizeOf(unit) >= sizeOf(next.unit);
    });
  };
}
