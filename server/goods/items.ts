import type { StoredItem } from "./store";

/** Only letters and digits, in one form; a space where others stood. */
const spaced = (text: string) =>
  text
    .normalize("NFKC")
    .toLowerCase()
    .replaceAll(/[^\p{L}\p{N}]+/gu, " ");
export const plain = (text: string) => spaced(text).replaceAll(" ", "");

const TAKEN = "|";
/** "XXL" is not XL, "特大号" not 大号, "深蓝色" not 蓝色; "XL码" is XL. */
const wordPattern = (word: string) =>
  new RegExp(/^[a-z\d]/.test(word) ? `(?<![a-z\\d])${word}(?![a-z\\d])码?` : `(?<![特超加深浅])${word}`, "u");

/** Which of the words a text names: the longest first, each of its characters once. */
export function wordsIn(text: string, words: readonly string[]): { named: string[]; rest: string } {
  const named: string[] = [];
  let rest = spaced(text);
  for (const word of [...new Set(words.map(plain))].filter(Boolean).toSorted((a, b) => b.length - a.length)) {
    const without = rest.includes(word) ? rest.replace(wordPattern(word), TAKEN) : rest;
    if (without !== rest) named.push(word);
    rest = without;
  }
  return { named, rest: plain(rest) };
}

const partsOf = ({ name }: StoredItem) => name.split(/[^\p{L}\p{N}]+/u).map(plain);

/** The items that a text means ("红色/大号"), and what else it says. None when it names no item, or one that is not there. */
export function itemsIn(text: string, items: readonly StoredItem[]): { items: StoredItem[]; rest: string } {
  const { named, rest } = wordsIn(text, items.flatMap(partsOf));
  const meant = named.length ? items.filter((item) => named.every((word) => partsOf(item).includes(word))) : [];
  return meant.length ? { items: meant, rest } : { items: [], rest: plain(text) };
}
