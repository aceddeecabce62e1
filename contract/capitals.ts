import { exact, type Decimal } from "./decimal";

const digits = "零壹贰叁肆伍陆柒捌玖";
const places = ["", "拾", "佰", "仟"];
const groups = ["", "万", "亿", "万亿"];

/** Up to four digits; a gap between two of them is one 零. */
const groupOf = (text: string) =>
  text
    .split("")
    .map((digit, index) => (digit === "0" ? "零" : digits[Number(digit)]! + places[text.length - 1 - index]))
    .join("")
    .replace(/零+/g, "零")
    .replace(/零$/, "");

function wholeOf(text: string): string {
  const parts = text.match(/\d{1,4}(?=(\d{4})*$)/g) ?? [];
  const words = parts.map((part, index) => {
    const word = groupOf(part);
    return word && word + groups[parts.length - 1 - index];
  });
  return words.join("").replace(/零+/g, "零");
}

/** What follows the 元: five 分 are 零伍分 after whole yuan, and 伍分 alone. */
function smallOf(jiao: number, fen: number, hasYuan: boolean): string {
  const end = fen ? `${digits[fen]}分` : "整";
  if (jiao) return `${digits[jiao]}角${end}`;
  return fen && hasYuan ? `零${end}` : end;
}

/** An amount as papers spell it out, so that no digit can be added: 127.05 is 壹佰贰拾柒元零伍分. */
export function capitalAmount(amount: Decimal): string {
  const value = exact(amount).round(2, 1);
  const [whole = "0", cents = "00"] = value.abs().toFixed(2).split(".");
  const jiao = Number(cents[0]);
  const fen = Number(cents[1]);
  const yuan = wholeOf(whole);
  const words = (yuan || (!jiao && !fen) ? `${yuan || "零"}元` : "") + smallOf(jiao, fen, yuan !== "");
  return (value.lt(0) ? "负" : "") + words;
}
