/*
 * Lists goods whose stock has fallen below their warning level and shapes the rows for the reply.
 * The conditions go into `stockList`, `list` runs the resulting query, and the callback turns each
 * held row into a `Scarce` with prices, item name and quantity. The goods reader and the stock
 * writer are made once per call and serve every row.
 */
import type { Scarce } from "../../contract/replies/stock";
import type { Call } from "../calls/call";
import { list } from "../calls/lists";
import { granted } from "../calls/grants";
import { joined } from "../calls/lists";
import { itemChoice } from "../goods/attributes";
import { pricesOf, unitIn } from "../goods/prices";
import { itemName } from "../goods/store";
import { named } from "../records/names";
import { goodsFacts, goodsReader, itemsThere, stockWriter } from "./goodsFacts";
import { stockList, type Held } from "./query";
import { splitOf } from "./rows";

/** Goods of which less is left, all warehouses together, than they should have. */
export function scarceStock(call: Call) {
  const { db, user } = call;
  // The first condition ties the subquery to the goods of the outer row, the second keeps it to
  // warehouses this user is granted: with a `stocktip` of 10, goods are listed when 9 lie in
  // those, even if 5 more lie elsewhere.
  const whole = joined([["stock.goods = goods.id"], granted(db, user, "db_warehouse", "stock.warehouse")]);
  const read = goodsReader(call);
  const { money, quantityOf, unitOf } = stockWriter(call);
  const wanted = stockList(call, {
    split: splitOf(call),
    where: [
      ["productstate = 0 AND stocktip > 0"],
      [`stocktip > (SELECT ifnull(sum(amount), 0) FROM stock ${whole.where})`, ...whole.values],
    ],
    hasAbsent: true,
  });
  return list(call, wanted, ({ goods, attr, warehouse, batch, amount }: Held): Scarce => {
    const stored = read(goods);
    const { sell, retail } = pricesOf(stored, unitIn(stored, ""), attr ?? "");
    const item = itemName(stored, attr);
    const { attr_nums, attr_string, attrSameNameStr } = itemChoice(db, goods, itemsThere(call, stored));
    return {
      goodsinfo: {
        ...goodsFacts(call, stored, attr),
        unitinfo: unitOf(stored, amount),
        sell: money(sell, "sale"),
        retail: money(retail, "sale"),
      },
      attrInfo: item ? { name: item } : null,
      attr: attr ?? "",
      attr_nums,
      attr_string,
      attrSameNameStr,
      batch: batch ?? "",
      warehouse: warehouse ?? "",
      warehouseinfo: named(db, "warehouse", warehouse),
      nums: quantityOf(stored, amount),
    };
  });
}
