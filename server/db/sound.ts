import { pinyin } from "pinyin-pro";

export const initialsOf = (name: string) =>
  pinyin(name, { pattern: "first", toneType: "none", type: "array" }).join("");

/** By which a Chinese reader looks a name up: its syllables one by one, whatever else is in it as it stands. */
export const soundOf = (name: string) => pinyin(name, { toneType: "num", type: "array" }).join(" ").toLowerCase();
