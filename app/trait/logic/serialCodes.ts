import { cfgUiFeedback } from "@/config/feedback";

/** Codes that differ in their number only: A9, A10, A11. */
interface Series {
  prefix: string;
  start: string;
  count: string;
}

const MOST = 100;
const isWhole = (text: string) => /^\d+$/.test(text);

/** Why the code cannot join the others; "" when it can. */
export function refuseCode(codes: readonly string[], code: string): string {
  if (!code) return "请先输入序列号";
  if (codes.includes(code)) return cfgUiFeedback.errSnAlreadyTips;
  return code.includes(",") ? "序列号不能包含逗号" : "";
}

/** Serial numbers may have more digits than a number holds exactly. */
export const codesOfSeries = ({ prefix, start, count }: Series): string[] =>
  Array.from({ length: Number(count) }, (_, index) => `${prefix.trimStart()}${BigInt(start) + BigInt(index)}`);

/** Why the series cannot join the codes; "" when all of it can. */
export function refuseSeries(codes: readonly string[], series: Series): string {
  const { prefix, start, count } = series;
  if (prefix.includes(",")) return "前缀不能包含逗号";
  if (!start) return "请先输入起始号";
  if (!count) return "请先输入个数";
  if (Number(count) > MOST) return `单次最多生成${MOST}个`;
  if (!isWhole(start)) return "请输入0或正整数";
  if (!isWhole(count) || !Number(count)) return "请输入正整数";
  return codesOfSeries(series).some((code) => codes.includes(code)) ? "序列号重复请检查" : "";
}
