import { countIn, setPieces, tabOf } from "../app/pagesOther/roomCheck/counts";
import type { GoodsBill } from "../contract/replies/loadedBills";
import type { SerialEntry, StocktakeLine } from "../contract/stocktake";
import type { Db } from "../server/db/database";
import { trader, type Line } from "./bills";
import type { Ask } from "./client";
import { postedCount } from "./count";
import { enterOpening, goodsEditor } from "./goodsOnPhone";

/** Serial numbers of one letter each, as "ABC", or so many pieces that have none. */
export type Pieces = string | number;

/** What a phone holds from the moment when its user begins to count. */
export interface Reading {
  line: StocktakeLine;
  numbers: string;
  /** When the list of numbers was read; who only scans them never opens it. */
  seen?: string;
}

/** A new goods in a warehouse of its own: it is bought, sold and counted, with serial numbers or without. */
export function openShelf(db: Db, ask: Ask) {
  const shop = trader(db, ask);
  const goods = shop.goods();
  const counts: number[] = [];
  let bought = 0;
  let sold = 0;

  function lineOf(pieces: Pieces, more: object = {}): Line {
    const serial = typeof pieces === "string" ? pieces.split("").join(",") : "";
    const nums = typeof pieces === "string" ? pieces.length : pieces;
    return { goods, nums, price: 5, serial, ...more };
  }
  async function read(item = ""): Promise<Reading> {
    const { warehouse } = shop;
    const { info } = await ask("/goods/pdLists", { goodsId: goods, warehouse, attr: item, getType: "choose" });
    const list = (await ask("/serial/pdLists", { goods, warehouse, attr: item })).info;
    const { arr, seen } = list as { arr: string[]; seen: string };
    return { line: (info as [StocktakeLine])[0], numbers: arr.join(""), seen };
  }

  /** Saves what was found; `undefined` is a line that was ticked and left as it was. */
  async function save({ line, seen }: Reading, found?: Pieces) {
    const serials: SerialEntry[] = [];
    let counted: StocktakeLine = { ...line, checked: "true" };
    if (typeof found === "number") counted = countIn(counted, found);
    else if (found !== undefined) {
      counted = setPieces(counted, found.length);
      const nums = { zmNums: line.zmNums, sjNums: found.length, checkedNums: found.length };
      serials.push({ theId: `${line.mid}-`, mid: line.mid, unitId: "", ...nums, checkedList: found.split(""), seen });
    }
    const fields = await postedCount(ask, [counted], shop.warehouse, shop.unit);
    const tab = JSON.stringify(tabOf([counted], { batches: [], serials }, shop.warehouse));
    const reply = await ask("/room_check/save", { ...fields, tab, sn_cfg: JSON.stringify(serials) });
    const bill = db.get<{ id: number }>(
      "SELECT id FROM bill WHERE kind = 'roomCheck' AND number = ?",
      String(fields.number),
    );
    if (bill) counts.push(bill.id);
    return { reply, id: bill?.id ?? 0, shown: Number(counted.sjNums) };
  }
  const undo = (count: number) => ask("/room_check/del", { idStr: count });

  return {
    goods,
    shop,
    read,
    save,
    undo,
    async buy(pieces: Pieces, more?: object) {
      const { id, reply } = await shop.post("purchase", [lineOf(pieces, more)]);
      bought = id;
      return reply;
    },
    async buyTheSameAgain() {
      const { info } = await ask("/purchase/getInfoByPurchase", { method: "edit", id: bought });
      const lines = (info as GoodsBill).chooseList.map(({ nums, serial }) => lineOf(Number(nums), { serial }));
      return (await shop.post("purchase", lines)).reply;
    },
    /** Without a number it was sold by its barcode. */
    async sell(pieces: Pieces, more?: object) {
      const { id, reply } = await shop.post("sale", [lineOf(pieces, more)]);
      sold = id;
      return reply;
    },
    takeBack: async (pieces: Pieces) => (await shop.post("reSale", [lineOf(pieces)], { sale_id: sold })).reply,
    /** Enters how many lay there when the company began. */
    openWith: (pieces: number) =>
      goodsEditor(ask).edit(goods, (draft) => enterOpening(draft, shop.warehouse, { "": pieces }, 5)),
    /** Somebody else counts from beginning to end. */
    count: async (found: string) => (await save(await read(), found)).reply,
    undoLastCount: () => undo(counts.pop()!),
    /** What the books say lies there. */
    async holds(item?: string) {
      const { line, numbers } = await read(item);
      return { numbers, pieces: Number(line.zmNums) };
    },
  };
}
export type Shelf = ReturnType<typeof openShelf>;
