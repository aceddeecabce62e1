/*
 * Turns a wanted goods into the texts that its labels carry. The reader is made once per call and
 * template, and shares settings, text fields and stock conditions among all goods read with it.
 * For each goods it sums the stock per item, picks the wanted items, fills every field and then
 * cuts the texts to their lines.
 */
import { exact } from "../../contract/decimal";
import { spot } from "../../contract/items";
import { modulesOf } from "../../contract/labels/code128";
import type { LabelGoods, LabelPrintEntry } from "../../contract/labels/job";
import { chunkStr } from "../../contract/receipt/layout";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { joined } from "../calls/lists";
import { stockSeen } from "../calls/grants";
import { hides } from "../calls/tells";
import { writers } from "../calls/texts";
import { readSettings } from "../company";
import { pricesOf, unitIn } from "../goods/prices";
import { quantityOf } from "../goods/rows";
import { findGoods, type StoredItem } from "../goods/store";
import type { LabelField, LabelItem, StoredLabel } from "./templates";

type Wanted = Pick<LabelPrintEntry, "id" | "aid">;

/** As much of a text as stands on its lines. */
function fitted(text: string, { size, width, top, lines }: LabelItem): string {
  // True means that nothing needs wrapping. Otherwise the pieces that have room are joined again
  // without breaks, and without a limit on lines all of them stay.
  const wrapped = chunkStr(text, Number(size), Number(width), Number(top));
  if (wrapped === true) return text;
  return wrapped
    .slice(0, lines)
    .map(({ str }) => str)
    .join("");
}

/** Gives the labels of a goods: one for each of its items, or for the wanted one alone. */
export function labelReader({ db, user }: Call, stored: StoredLabel) {
  const settings = readSettings(db);
  const { money } = writers(db);
  const texts = stored.template.main.filter(({ type }) => type === "text");
  const room = stored.barRoom;
  const seen = stockSeen(db, user);

  return ({ id, aid }: Wanted): LabelGoods[] => {
    const goods = findGoods(db, idOf({ id: String(id) }));
    const { name, spec, code, def_code } = goods.goods;
    const { where, values: found } = joined([["goods = ?", goods.goods.id], seen]);
    // Keyed by item. A goods without items is looked up under the empty key, like the stand-alone
    // item below.
    const stocks = new Map(
      db
        .all<{ attr: string; stock: string }>(
          `SELECT attr, decimal(sum(amount)) AS stock FROM stock ${where} GROUP BY attr`,
          ...found,
        )
        .map(({ attr, stock }) => [attr, stock]),
    );
    const whole: StoredItem = { nod: "", name: "" };
    const items = goods.items.length ? goods.items : [whole];
    // An aid of 0 or "" asks for all items. One that matches no item, such as "123_4567", gives an
    // empty list and no error.
    const wanted = Number(aid) === 0 ? items : items.filter(({ nod }) => nod === String(aid));
    return wanted.map((item) => {
      const { retail } = pricesOf(goods, unitIn(goods, ""), item.nod);
      const isPriced = !hides(user, "sale") && !exact(retail).eq(0);
      // An item with no code of its own stays without bars here, it does not borrow the code of
      // the goods.
      const bars = (def_code && item.nod ? goods.prices.get(spot(0, item.nod))?.code : code) ?? "";
      // What cannot be encoded counts as endlessly wide, so that both bar fields stay empty. With
      // a room of 300 dots, 150 modules go to code, 151 to 300 go to longCode, and 301 to neither.
      const modules = modulesOf(bars) ?? Infinity;
      const values: Record<LabelField, string> = {
        name,
        detail: [item.name, spec].filter(Boolean).join(" "),
        price: isPriced ? settings.sym + money(retail) : "",
        // Bars that run over the edge say nothing: long codes are printed finer, and longer ones not at all.
        code: modules * 2 <= room ? bars : "",
        longCode: modules * 2 > room && modules <= room ? bars : "",
      };
      for (const text of texts) values[text.field!] = fitted(values[text.field!], text);
      const stock = quantityOf(settings, stocks.get(item.nod) ?? "0");
      return { id: goods.goods.id, attr_id: item.nod, stock, ...values };
    });
  };
}
