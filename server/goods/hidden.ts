import type { Call } from "../calls/call";
import { coverPrices } from "../calls/rights";
import { priceNames } from "./store";

const withSettings = (names: readonly string[]) =>
  names.flatMap((name) => [name, `${name}_priceCfgRet`, `${name}_priceCfgDis`]);
const editorPrices = {
  purchase: [...withSettings(["buy"]), "price", "money", "stockPriceCfgRet"],
  sale: withSettings(priceNames.filter((name) => name !== "buy")),
};

/** What the editor of goods loads, as its caller may see it. */
export const coverGoods = <T>({ user }: Call, goods: T): T => coverPrices(user, goods, editorPrices, "goods");

/** What a line of a bill is made from. Its own price is one of the side that the bill is on. */
export function coverLine<T>({ user, fields }: Call, line: T, chooseType = fields.type): T {
  const own = ["price", "discountPrice", "choosePrice", "theLastPrice", "last"];
  const ofSale = ["sell", "retail", "gradePrice", "gradePriceOr"];
  const isBuying = ["1", "3", "10"].includes(chooseType ?? "");
  return coverPrices(user, line, {
    purchase: ["buy", ...(isBuying ? own : [])],
    sale: [...ofSale, ...(isBuying ? [] : own)],
  });
}
