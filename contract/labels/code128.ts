/** Widths of bars and gaps, for each of the 107 symbols. */
const symbols = (
  "212222222122222221121223121322131222122213122312132212221213221312231212112232122132122231113222123122123221" +
  "223211221132221231213212223112312131311222321122321221312212322112322211212123212321232121111323131123131321" +
  "112313132113132311211313231113231311112133112331132131113123113321133121313121211331231131213113213311213131" +
  "311123311321331121312113312311332111314111221411431111111224111422121124121421141122141221112214112412122114" +
  "122411142112142211241211221114413111241112134111111242121142121241114212124112124211411212421112421211212141" +
  "214121412121111143111341131141114113114311411113411311113141114131311141411131211412211214211232"
).match(/.{6}/g)!;
const STOP = "2331112";
const START_LETTERS = 104;
const START_PAIRS = 105;
const TO_LETTERS = 100;

function valuesOf(text: string): number[] {
  const letters = (part: string) => part.split("").map((letter) => letter.charCodeAt(0) - 32);
  const pairs = /^(?:\d\d){2,}/.exec(text)?.[0] ?? "";
  if (!pairs) return [START_LETTERS, ...letters(text)];
  const rest = text.slice(pairs.length);
  return [START_PAIRS, ...pairs.match(/../g)!.map(Number), ...(rest ? [TO_LETTERS, ...letters(rest)] : [])];
}

/** Bars and gaps of a barcode, in turn, as multiples of its narrowest bar; undefined for what it cannot say. */
export function code128(text: string): number[] | undefined {
  if (!/^[\x20-\x7e]+$/.test(text)) return undefined;
  const values = valuesOf(text);
  const check = values.reduce((sum, value, place) => sum + value * Math.max(1, place), 0) % 103;
  return [...[...values, check].map((value) => symbols[value]), STOP].join("").split("").map(Number);
}

export const modulesOf = (text: string) => code128(text)?.reduce((sum, width) => sum + width, 0);
