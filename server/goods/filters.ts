import type { Filter } from "../calls/lists";
import { contains, inClass } from "../records/kind";

const texts = ["name", "number", "spec", "location", "data"];

/** What lists of goods, and of what lies in stock, are narrowed by. */
export const goodsFilters: Record<string, Filter> = {
  ...Object.fromEntries(texts.map((name) => [name, contains(`goods.${name}`)])),
  code: `goods.id IN (SELECT goods FROM barcode WHERE ${contains("code")})`,
  brand: "goods.brand = ?",
  unit: `goods.id IN (WITH asked (unit) AS (SELECT CAST(? AS INTEGER))
    SELECT id FROM goods JOIN asked USING (unit) UNION SELECT goods FROM goods_unit JOIN asked USING (unit))`,
  class: inClass("goods.class", "goods_class"),
};
