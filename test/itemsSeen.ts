/*
 * Gathers what the server tells about the items of one goods, so that a test can hold the answers
 * against each other. The function closes over a company and the life of a goods, and returns
 * readers for stock, names and choice. They make their requests as the owner, through one helper
 * that unwraps the info of a reply. Nothing is kept between calls, so an answer shows the state at
 * the time of asking.
 */
import { billFacts } from "../contract/bills";
import type { ReceiptData } from "../contract/receipt/receipt";
import type { GoodsRow } from "../contract/replies/goods";
import type { GoodsBill } from "../contract/replies/loadedBills";
import type { StockDetail } from "../contract/replies/stock";
import type { StocktakeLine } from "../contract/stocktake";
import type { Company } from "./company";
import type { Life } from "./goodsLife";

type Named = { name: string } | null;

/** Names with their figures, where there are some. */
export const figures = (rows: (readonly [name: string, figure: string | number])[]) =>
  Object.fromEntries(rows.map(([name, figure]) => [name, Number(figure)] as const).filter(([, figure]) => figure));

/** What somebody sees of the items of a goods. */
export function itemsSeen({ owner, paperOf }: Company, { goods, name, code, item, shop, bills, offered }: Life) {
  async function ask<Info>(path: string, fields: Record<string, string | number>) {
    // The cast is unchecked: Info is what the caller expects, and a reply of another shape only
    // fails where its fields are read.
    return (await owner(path, fields)).info as Info;
  }
  const linesToCount = () =>
    ask<StocktakeLine[]>("/goods/pdLists", { goodsId: goods, warehouse: shop.warehouse, getType: "choose" });

  return {
    linesToCount,

    /** How many pieces of which item there are, wherever it is told. */
    async stock() {
      const list = await ask<{ attrFull: string | null; stock: string; stockMoney: string }[]>("/room/lists", {
        name,
        openAttr: 1,
        disZero: 1,
      });
      const { totalInfo, attrTotalList } = await ask<StockDetail>("/room/detail", { goodsId: goods });
      // Without an item and without offered ones there is nothing to split the stock by, so the
      // detail is then the one total instead of the rows.
      const isPlain = !item && !offered().length;
      const detail = attrTotalList.map((row) => [row.nameArr.filter(Boolean).join("|"), row.stock] as const);
      // Amounts come as text, and figures turns them into numbers and drops those that are 0 or
      // not a number: [["红", "3"], ["蓝", "0"]] becomes { 红: 3 }. Of two rows with the same name
      // the later one wins. The whole does not pass through it, so it can be 0.
      return {
        list: figures(list.map((row) => [row.attrFull ?? "", row.stock])),
        value: figures(list.map((row) => [row.attrFull ?? "", row.stockMoney])),
        detail: figures(isPlain ? [["", totalInfo.stock]] : detail),
        count: figures((await linesToCount()).map((line) => [line.a_name, line.zmNums])),
        whole: Number(totalInfo.stock),
      };
    },

    /** The names that bills, their lists and papers, and reports have for the item that they deal with. */
    async names() {
      const told: Record<string, string[]> = {};
      for (const [deal, { kind, id }] of bills) {
        const module = billFacts(kind).serverModule;
        const { chooseList } = await ask<GoodsBill>(`/${module}/getInfo`, { id });
        const titles = (await paperOf(kind, id)).flat().filter((text) => text.startsWith(name));
        told[`${deal}, its screen`] = chooseList.map(({ attrStr }) => String(attrStr));
        // A title such as "杯子 / 红" gives "红", and one without the separator gives an empty name.
        told[`${deal}, its paper`] = titles.map((title) => title.split(" / ")[1] ?? "");
      }
      const sale = bills.get("sale");
      if (sale) {
        const { data } = await ask<ReceiptData>("/prints/getData", { id: sale.id });
        const sold = await ask<{ attr: Named }[]>("/profit_by_goods/lists", { name, openAttr: 1 });
        const lines = await ask<{ attrInfo: Named }[]>("/sale/infoLists", { name });
        told["the sales details"] = lines.map(({ attrInfo }) => attrInfo?.name ?? "");
        // The receipt joins the parts of an item with slashes, so "红/大" becomes "红|大", the form
        // that stock() builds for its detail.
        told["the receipt"] = data.goods!.map(({ spec }) => String(spec).split("/").filter(Boolean).join("|"));
        told["the profit by item"] = sold.map(({ attr }) => attr?.name ?? "");
      }
      return told;
    },

    /** What the chooser offers, and the item that the barcode of the goods stands for. */
    async choice() {
      const [row] = await ask<GoodsRow[]>("/goods/lists", { getType: "choose", name });
      const scanned = await ask<{ method: string; attr?: string }>("/goods/getByCode", { type: 4, code });
      return {
        items: row!.attrinfo.map(({ nod }) => nod),
        values: row!.attrChoose.flatMap(({ options }) => options.map(({ id }) => String(id))),
        scanned: scanned.method === "add" ? scanned.attr : scanned.method,
      };
    },
  };
}
