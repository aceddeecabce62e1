import type { Call } from "../calls/call";
import { coverPrices } from "../calls/hiddenPrices";
import { priceNames } from "../../contract/prices";

const withSettings = (names: readonly string[]) =>
  names.flatMap((name) => [name, `${name}_priceCfgRet`, `${name}_priceCfgDis`]);
const editorPrices = {
  cost: [...withSettings(["buy"]), "price", "money", "stockPriceCfgRet"],
  sale: withSettings(priceNames.filter((name) => name !== "buy")),
};

/** What the editor of goods loads, as its caller may see it. */
export const coverGoods = <T>({ user }: Call, goods: T): T => coverPrices(user, goods, editorPrices, "goods");
