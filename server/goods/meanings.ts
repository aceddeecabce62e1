import type { Db } from "../db/database";
import { finder, fit, sameGoods, type Match } from "./byWords";
import type { Wish } from "./freeText";

/** All of a text stands in the name of the goods. */
const WHOLE = 0.99;
/** "XXL 球衣": a form that nobody has is no word to leave out. */
const isForm = (word: string) => /[色号码款]$|^\d*X*[SML]$/i.test(word);

/** How far a text speaks of what was found for it: 1 when all of it does. */
function agreement(text: string, { stored: { goods, items } }: Match): number {
  const { share, items: meant } = fit(text, { name: goods.name, spec: goods.spec, items });
  return Math.max(share, meant.length ? 0.5 : 0);
}

/** Which goods people mean by what they write; words that belong to none are `left`. */
export function meanings(db: Db, left: string[]) {
  const { find } = finder(db);

  /** "可乐雪碧各2箱": each name goes as far as a goods is called so. */
  function sideBySide(text: string): string[] | undefined {
    for (let end = text.length; end > 1; end--) {
      const name = text.slice(0, end);
      const found = find(name);
      if (!found || found === "stopped" || agreement(name, found) < WHOLE) continue;
      const others = end < text.length ? sideBySide(text.slice(end)) : [];
      return others && [name, ...others];
    }
    return undefined;
  }
  function apart(wish: Wish): Wish[] {
    const names = (wish.isEach && sideBySide(wish.name)) || [wish.name];
    return names.map((name, at) => ({ ...wish, name, note: at === names.length - 1 ? wish.note : "" }));
  }

  /** "张三：牛奶5箱", "小王 牛奶5箱": a first word that says nothing of the goods is not part of its name. */
  function withoutSpeaker(wish: Wish): Wish {
    const [, speaker = "", mark = "", name = ""] = /^([^:\s]+)([:\s]+)(.+)$/.exec(wish.name) ?? [];
    const whole = name && !isForm(speaker) && find(wish.name);
    if (!name || isForm(speaker) || whole === "stopped" || (whole && agreement(speaker, whole))) return wish;
    if (!whole && !mark.includes(":") && !find(name)) return wish;
    left.push(speaker);
    return { ...wish, name };
  }

  /** `last`: what was meant before, for "白色3条" behind "蓝色毛巾5条". */
  function meant(given: Wish, last?: Match): { wish: Wish; found?: Match | "stopped" } {
    const same = last && sameGoods(db, last, given.name);
    if (same) return { wish: given, found: same };
    const wish = withoutSpeaker(given);
    const { name, note } = wish;
    const shorter = name.replaceAll(/[要的]/g, ""); // "数据线要灰色的"
    const found = find(name) ?? (shorter === name ? undefined : find(shorter));
    const behind = !found && note ? find(note) : undefined;
    if (!behind) return { wish, found };
    left.push(name); // "张三：5箱牛奶"
    return { wish: { ...wish, name: note, note: "" }, found: behind };
  }
  return { apart, meant };
}
