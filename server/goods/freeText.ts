/*
 * Turns a chat message into wishes and keeps the rest in `left`. Each line is cleaned, split at
 * punctuation into parts and at spaces into pieces, which `take` reads in the order of the text.
 * That order matters, because `open` and `listed` carry names from one piece to the next, where
 * their quantity may stand. `pairUp` settles within a piece which name belongs to which quantity,
 * and the patterns tell goods from talk.
 */
import { isWeight, quantityFinder, unitPattern, type Quantity } from "./quantity";

/** One thing that somebody orders, as the text says it. */
export interface Wish {
  name: string;
  nums: string;
  /** "" where the text tells none. */
  unit: string;
  /** What stands behind the quantity: perhaps the colour. */
  note: string;
  /** "各2箱": its name may be several, side by side. */
  isEach?: boolean;
}

const pictures =
  /[\d#*]?\u{FE0F}?\u{20E3}|\p{Extended_Pictographic}|\p{Emoji_Modifier}|\u{FE0F}|\u{200D}|\[(?:微笑|愉快|呲牙|偷笑|玫瑰|抱拳|强|握手|合十|OK|爱心|太阳|拜托|笑脸)\]/giu;
/**
 * "1." is a mark but the start of "1.5" is not. A number with just a space behind it counts if a
 * Chinese character follows that begins no unit, so "2 箱牛奶" keeps its 2.
 */
const marks = (units: string) =>
  new RegExp(
    `^\\s*(?:[①-⑳]|[(（]?\\d{1,3}\\s*(?:[、)）]|[.．:：](?!\\d))|[-•*·●]|\\d{1,2}\\s+(?!${units})(?=\\p{Script=Han}))\\s*`,
    "iu",
  );
const labels = /(?:品名|名称|商品|货品|数量|规格|单位)\s*:/g;
const manners = /(?:(?:谢谢|谢了|多谢|辛苦)(?:老板|您|你|了|啦)*|吧|哦|哈|啦|呢|[.~\s])+$/;
/**
 * Repeats, so "麻烦给我来半箱苹果" shrinks to "半箱苹果". The lookaheads protect names: 拿 stays in 拿铁, and 加
 * goes just before a number.
 */
const asking =
  /^(?:老板娘?|你好|您好|麻烦|帮忙|帮我|给我|我想要|我要|还要|再来|再要|再加|另外|还有|要|来(?!伊)|拿(?!铁)|订|请|谢谢|上次(?:那[种个]|的)|[发送加留](?=\s*[\d一两二三四五六七八九十半])|和(?=\s)|\s)+/;

/** Days, times and prices say nothing about goods. */
const besides = (units: string) =>
  new RegExp(
    [
      "\\d{4}[-/.年]\\d{1,2}(?:[-/.月]\\d{1,2}[日号]?)?(?!\\d)",
      "\\d{1,2}月\\d{1,2}[日号]?",
      "(?:[今明后]天|今晚|明早|(?:周|星期|礼拜)[一二三四五六日天])(?:[早晚]上|[上中下]午)?(?:\\d{1,2}点半?)?(?:之?前)?",
      "\\d{1,2}:\\d{2}(?!\\d)",
      "(?<!\\d)1\\d{10}(?!\\d)",
      `(?:单价|价格|每(?:${units}))?:?\\s*[¥$@]?\\s*\\d+(?:\\.\\d+)?\\s*(?:元|块钱)(?:\\s*[/一每]\\s*(?:${units}))?(?![\\p{L}\\d])`,
      `[¥@]\\s*\\d+(?:\\.\\d+)?(?:\\s*/\\s*(?:${units}))?`,
      `(?<![\\d.])\\d+(?:\\.\\d+)?\\s*(?:/\\s*|一)(?:${units})(?![\\p{L}\\d])`,
      "@\\p{L}\\S*(?=\\s|$)",
      "[送发寄]?到(?:店|家|公司|仓|门口|楼下)\\p{L}*",
    ].join("|"),
    "giu",
  );
/** What a number belongs to that is no goods, even with a unit: "一共8箱", "买10箱送1箱". */
const sums = /^(?:[一总]共|共|[合共总]计|每|满|买|送|赠送?|还?[差欠]|上次|同上|老样子)$/;
/** A number without a unit says even less. */
const talk =
  /付款?|转账|支付|[收欠]款|定金|订金|押金|红包|运费|现金|单价|价格|满\d|优惠|[一总]共|[合共总]计|每.?$|电话|手机|微信|地址|送到|快递|单号|尾号|发票|[号门]牌|号楼|单元|小区|大厦|广场|[路街巷弄栋幢室楼]$|[早晚]上|[上中下]午|你好|您好|谢|辛苦|在吗|老板/;

const refusal = /取消|去掉|不用了|都?不要了?$|^不要/;
/**
 * A number has to follow, so 各 in a greeting such as 各位 does not count.
 */
const each = /各(?:[要来])?\s*[\d一二两三四五六七八九十半]/;

/**
 * Cuts what joins a name to its number: "汽水x" becomes 汽水, but "box" keeps its x, as a Latin letter
 * stands before it. In front, 零 goes just when it stands alone, so 零食 stays whole.
 */
const tidy = (name: string) =>
  name
    .replace(/(?:[\s:×*=/+和跟各-]|(?<=[^a-z\d])x|再?[要来拿]|[改换]成|大概|大约)+$/i, "")
    .replace(/^[\s:/+]+|^(?:又|零|加|和|外加|另加)(?=$|\s)/, "")
    .trim();
const isWord = (text: string) => /\p{L}/u.test(text);

/** What a piece of text wants: [name, quantity] each; a name is "" where only quantities stand. */
interface Reading {
  pairs: [name: string, quantity: Pick<Quantity, "nums" | "unit">][];
  note: string;
}

/**
 * Needs at least one quantity, in the order of the text. If no word stands before the first one,
 * the names are looked for behind the quantities, otherwise in front of them.
 */
function pairUp(text: string, found: Quantity[]): Reading {
  const between = (from: number, to?: number) =>
    tidy(text.slice(from, to).replace(from ? /^\s*(?:和|跟|还有|另外|再来)/ : "", ""));
  const first = found[0]!;
  const isNameBehind = !isWord(text.slice(0, first.start));
  const tail = between(found.at(-1)!.end);
  // Numbers at both ends with the words between them: one belongs to the name. A weight at the end
  // is a size, so "2袋大米10kg" is read as 2袋 of 大米10kg; otherwise the first number goes back into
  // the name. Each round drops one quantity, so this ends.
  if (isNameBehind && !isWord(tail) && found.length > 1 && isWord(text.slice(first.end, found.at(-1)!.start))) {
    const isSized = isWeight(found.at(-1)!.unit) && !isWeight(first.unit);
    return pairUp(text, isSized ? found.slice(0, -1) : found.slice(1)); // "2袋大米10kg", "三只松鼠坚果2袋"
  }
  if (isNameBehind && isWord(tail)) {
    let name = tail;
    // Goes backwards, so that a quantity with no name of its own takes the one behind it: in
    // "2箱3瓶牛奶" both are 牛奶.
    const pairs = found.toReversed().map((quantity, at, all): Reading["pairs"][number] => {
      name = (at && between(quantity.end, all[at - 1]!.start)) || name;
      return [name, quantity];
    });
    return { pairs: pairs.toReversed(), note: "" };
  }
  let name = "";
  const pairs = found.map((quantity, at): Reading["pairs"][number] => {
    // The same forwards: in "牛奶5箱3瓶" the second quantity finds no text before it and keeps 牛奶.
    name = between(found[at - 1]?.end ?? 0, quantity.start) || name;
    return [name, quantity];
  });
  return { pairs, note: tail.replace(/^\(([^()]*)\)$/, "$1") };
}

/** Reads orders as people write them in a chat. Whatever wants no goods is `left`. */
export function readOrder(text: string, companyUnits: readonly string[]): { wishes: Wish[]; left: string[] } {
  const units = unitPattern(companyUnits);
  const quantitiesIn = quantityFinder(units);
  const aside = besides(units);
  const mark = marks(units);
  const boxed = new RegExp(`[([【]\\s*(\\d+\\s*(?:${units}))\\s*[)\\]】]`, "giu");

  // Without a quantity that has a unit, a number at the end may do: "A4纸 20" gives 20 with the
  // unit "". It must not follow a Latin letter other than x, a dot or a hyphen, so the model
  // "AB-12" orders nothing, and names that sound like talk, as in "转账200", are refused.
  function read(piece: string): Reading | undefined {
    const found = quantitiesIn(piece).filter(({ nums }) => nums > 0);
    if (found.length) return pairUp(piece, found);
    const [, name = "", nums] = /^(.*?(?:[^a-z\d.-]|[x×*]))(\d{1,7}(?:\.\d{1,4})?)$/iu.exec(piece) ?? [];
    if (!nums || !Number(nums) || !isWord(tidy(name)) || talk.test(tidy(name))) return undefined;
    return { pairs: [[tidy(name), { nums: Number(nums), unit: "" }]], note: "" };
  }
  const isWhole = (word: string) => !!read(word)?.pairs[0]![0];
  /** "牛奶5箱 汽水3瓶", "2号楼 牛奶5箱" */
  function piecesOf(part: string) {
    const [first = "", ...others] = part.split(/\s+/);
    const pieces = [first];
    let before = first;
    for (const word of others) {
      // A word starts a new piece if it has both name and quantity and the word before it was
      // complete too, or just talk. "蓝色 毛巾3条" therefore stays together.
      const beginsPiece = isWhole(word) && (isWhole(before) || talk.test(before));
      if (beginsPiece) pieces.push(word);
      else pieces.push(`${pieces.pop()} ${word}`);
      before = word;
    }
    return pieces;
  }

  const wishes: Wish[] = [];
  const left: string[] = [];
  /** What a quantity that stands alone belongs to: "牛奶，5箱", "牛奶5箱，2瓶". */
  let open = "";
  /** Names of this line that still wait for one: "可乐、雪碧各2箱". */
  let listed: string[] = [];
  const bare = (piece: string) => piece.replace(manners, "").replace(asking, "").trim();
  // A name without a quantity was put into `left`; once its quantity comes, it is taken out again.
  // A name that already has a wish is not in there, and nothing is removed.
  function claim(piece: string) {
    const at = left.lastIndexOf(piece);
    if (at >= 0) left.splice(at, 1);
    return bare(piece);
  }

  function take(piece: string) {
    const words = bare(piece);
    const reading = refusal.test(words) ? undefined : read(words);
    // A quantity without a name passes if `open` can lend one. A name like 一共 makes it a sum, and
    // the whole piece is left.
    const isNamed = reading?.pairs.every(([name]) => (name || open) && !sums.test(name));
    if (!reading || !isNamed) {
      // A bare name waits for a quantity; anything else clears what was waiting, so a later number
      // cannot attach itself across it.
      const isName = !reading && isWord(words) && !talk.test(words) && !refusal.test(words);
      left.push(piece);
      open = isName ? piece : "";
      listed = isName ? [...listed, piece] : [];
      return;
    }
    const [[first, { nums, unit }]] = reading.pairs as [Reading["pairs"][number]];
    const isEach = each.test(words);
    let last = first || claim(open);
    // "可乐、雪碧各2箱" arrives as two pieces: 可乐 is claimed from `listed`, 雪碧 is the name here, and both
    // get 2箱. Without a name of its own, `open` was claimed just above and must not be taken
    // twice.
    const others = isEach
      ? [...listed.filter((other) => other !== open || first).map(claim), ...last.split(/[和跟]/)]
      : [];
    if (isEach) last = others.pop()!;
    const wish = (name: string, quantity: Pick<Quantity, "nums" | "unit">) =>
      wishes.push({ name, nums: String(quantity.nums), unit: quantity.unit, note: "", ...(isEach && { isEach }) });
    for (const name of others) wish(name, { nums, unit });
    for (const [name, quantity] of reading.pairs) {
      // The first pair keeps `last`, which may be just the final name of "可乐和雪碧"; an empty name
      // stays with the one before.
      if (name && name !== first) last = name;
      wish(last, quantity);
    }
    wishes.at(-1)!.note = reading.note;
    // Lets "牛奶5箱，2瓶" give the 2瓶 to 牛奶 as well.
    open = last;
    listed = [];
  }

  for (const line of text.split(/\n/)) {
    // The mark goes before NFKC, which would turn ① into a plain 1. Labels, brackets and the split
    // below come after it, as they look for the ASCII forms of wide punctuation.
    const plain = line
      .replace(pictures, " ")
      .replace(mark, "")
      .normalize("NFKC")
      .replace(labels, " ")
      .replace(boxed, " $1 ");
    // Commas in thousands go first, or "1,000把" would be split. Punctuation inside brackets does
    // not split either.
    const parts = plain.replace(/(?<=\d),(?=\d{3}(?!\d))/g, "").split(/(?:[;,。、!?]|\.{2,})(?![^()]*\))/);
    for (const part of parts.map((each) => each.trim()).filter(Boolean)) {
      const asides = part.match(aside)?.map((each) => each.trim()) ?? [];
      const rest = part.replace(aside, " ").trim();
      // A date or price beside an order goes to `left` and the rest is read; without an order the
      // part is left whole.
      const isOrder = asides.length > 0 && isWord(rest) && quantitiesIn(rest).length > 0;
      if (!asides.length || isOrder) piecesOf(rest).forEach(take);
      else left.push(part);
      if (isOrder) left.push(...asides);
    }
    // Just a name that still waits outlives its line: "牛奶" may get its "5箱" from the next one, but
    // a "2瓶" below "牛奶5箱" belongs to nothing.
    if (!left.includes(open)) open = "";
    listed = [];
  }
  return { wishes, left };
}
