/** One thing that somebody orders, as the text says it. */
export interface Wish {
  name: string;
  nums: string;
  /** "" where the text tells none. */
  unit: string;
}

const digits = "零一二三四五六七八九";
const powers: Partial<Record<string, number>> = { 十: 10, 百: 100, 千: 1000, 万: 10_000 };

/** "两百五十" → 250, "半" → 0.5 */
function chineseNumber(text: string): number {
  if (text === "半") return 0.5;
  let [sum, digit, last] = [0, 0, 1];
  for (const character of text.replaceAll("两", "二").replaceAll("俩", "二")) {
    const power = powers[character];
    if (power) {
      sum += (digit || 1) * power;
      [digit, last] = [0, power];
    } else digit = digits.indexOf(character);
  }
  // "一百二" is 120.
  return sum + (last > 10 && !text.includes("零") ? (digit * last) / 10 : digit);
}

const NUMBER = "(\\d{1,7}(?:\\.\\d{1,4})?|[零一二两俩三四五六七八九十百千万]+|半)";
/** What things are counted in, also where the company has no such unit. */
const counted =
  "公斤 千克 斤 箱 瓶 罐 件 个 包 袋 盒 条 支 把 双 套 桶 板 卷 提 对 张 台 只 块 片 本 打 排 串 捆 筒 根 扎";
const manners = /(?:谢谢|谢了|多谢|吧|哦|哈|啦|呢|[.!~\s])+$/;
const asking = /^(?:老板|你好|您好|麻烦|帮我|给我|我想要|我要|还要|再来|再要|另外|请|\s)+/;
const marks = /^\s*(?:[①-⑳]|[(（]?\d{1,3}\s*(?:[、)）]|[.．:：](?!\d))|[-•*·])\s*/;

const tidy = (name: string) =>
  name
    .replace(/(?:[\s:×*=-]|(?<=[^a-z\d])x)+$/i, "")
    .replace(/^[\s:]+/, "")
    .trim();

/** Reads lines as people write them. What names no quantity is `left`. */
export function readOrder(text: string, companyUnits: readonly string[]): { wishes: Wish[]; left: string[] } {
  const units = [...new Set([...companyUnits.filter(Boolean), ...counted.split(" ")])]
    .toSorted((a, b) => b.length - a.length)
    .map((unit) => unit.replaceAll(/[$()*+.?[\\\]^{|}]/g, "\\$&"))
    .join("|");
  const last = new RegExp(`^(.*?\\D|.*?[^零一二两俩三四五六七八九十百千万半])${NUMBER}\\s*(${units})$`, "iu");
  const bare = /^(.*\D)\s*(\d{1,7}(?:\.\d{1,4})?)$/u;
  const first = new RegExp(`^(?:要|来|订|发)?${NUMBER}\\s*(${units})(.+)$`, "iu");

  function read(part: string): Wish | undefined {
    const words = part.replace(manners, "").replace(asking, "");
    const behind = last.exec(words) ?? bare.exec(words);
    const ahead = behind ? undefined : first.exec(words);
    const [name, number, unit] = behind
      ? [behind[1], behind[2], behind[3]]
      : ahead
        ? [ahead[3], ahead[1], ahead[2]]
        : [];
    if (!name || !number || !tidy(name)) return undefined;
    const nums = /\d/.test(number) ? Number(number) : chineseNumber(number);
    return nums > 0 ? { name: tidy(name), nums: String(nums), unit: unit ?? "" } : undefined;
  }

  const wishes: Wish[] = [];
  const left: string[] = [];
  for (const line of text.split(/\n/)) {
    const plain = line.replace(marks, "").normalize("NFKC");
    const parts = plain.replace(/(?<=\d),(?=\d{3}(?!\d))/g, "").split(/[;,。、]/);
    for (const part of parts.map((each) => each.trim()).filter(Boolean)) {
      const wish = read(part) ?? read(part.replace(/\([^()]*\)$/, ""));
      if (wish) wishes.push(wish);
      else left.push(part);
    }
  }
  return { wishes, left };
}
