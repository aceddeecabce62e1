import { billFacts, type BillKind } from "../contract/bills";
import type { GoodsBill } from "../contract/replies/loadedBills";
import { trader } from "./bills";
import type { Company } from "./company";
import { enterOpening, goodsEditor, tick } from "./goodsOnPhone";

/** What a piece costs, whenever it comes. */
export const COST = 2;
/** Pieces of each item that is never taken off. */
export const OTHERS = 2;

/** What a goods comes in. */
export interface Form {
  /** The values that are ticked at first, and while the item is taken off. */
  first: string[];
  later: string[];
  /** By its name; "" is a goods without items. */
  item: string;
}
type Deal = "purchase" | "order" | "sale" | "return" | "delivery";
type Fields = Record<string, string | number>;

/** A new goods of which one item lives through something; five pieces of it are there at first. */
export async function openLife({ db, owner }: Company, { first, later, item: itemName }: Form) {
  const shop = trader(db, owner);
  const editor = goodsEditor(owner);
  // The newest attribute stands first in the names of items.
  const size = shop.add("attribute");
  const colour = shop.add("attribute");
  const valueIds = new Map<string, number>();
  for (const name of ["白", "蓝"]) valueIds.set(name, db.insert("attr", { pid: colour, name }));
  for (const name of ["大", "小"]) valueIds.set(name, db.insert("attr", { pid: size, name }));
  const idsOf = (names: string[]) => names.map((name) => valueIds.get(name)!);
  const item = itemName ? idsOf(itemName.split("|")).join("_") : "";

  const name = `货${colour}`;
  const code = `690${colour}`;
  let offered: string[] = [];
  let others: string[] = [];
  const made = await editor.make({ name, code, unit: shop.unit, buy: COST, sell: 9 }, (draft) => {
    tick(draft, idsOf(first));
    offered = draft.items.map(({ id }) => id);
    const staying = idsOf(later).map(String);
    others = offered.filter((id) => id.split("_").every((value) => staying.includes(value)));
    const pieces = Object.fromEntries(others.map((id) => [id, OTHERS]));
    enterOpening(draft, shop.warehouse, { ...pieces, [item]: 5 }, COST);
  });
  if (made.state !== "success") throw new Error(String(made.info));
  const goods = db.get<{ id: number }>("SELECT id FROM goods WHERE code = ?", code)!.id;

  const bills = new Map<Deal, { kind: BillKind; id: number }>();
  const billOf = (deal: Deal) => bills.get(deal)!;
  async function post(deal: Deal, kind: BillKind, attr: string | number, nums: number, more: Fields = {}) {
    const { id, reply } = await shop.post(kind, [{ goods, attr, nums, price: COST }], more);
    bills.set(deal, { kind, id });
    return reply;
  }
  /** The line that another bill hands over to the one that is made of it. */
  async function lineFrom(path: string, fields: Fields) {
    const { chooseList } = (await owner(path, fields)).info as GoodsBill;
    return chooseList[0]!;
  }
  const edit = (change: Parameters<typeof editor.edit>[1]) => editor.edit(goods, change);

  return {
    goods,
    name,
    code,
    item,
    others,
    shop,
    bills,
    edit,
    /** What it is sold in at this moment. */
    offered: () => offered,
    buy: (nums: number) => post("purchase", "purchase", item || -1, nums),
    order: (nums: number) => post("order", "sor", item || -1, nums),
    sell: (nums: number) => post("sale", "sale", item || -1, nums),
    async takeBack(nums: number) {
      const { id } = billOf("sale");
      const { attr } = await lineFrom("/re_sale/getInfoBySale", { method: "edit", id });
      return post("return", "reSale", attr, nums, { sale_id: id, actual: nums * COST });
    },
    async deliver() {
      const { id } = billOf("order");
      const { attr, nums } = await lineFrom("/sale/getInfoBySor", { method: "add", sorId: id });
      return post("delivery", "sale", attr, Number(nums), { source: id });
    },
    saveAgain: (deal: Deal) => shop.saveAgain(billOf(deal).kind, billOf(deal).id, { data: "新备注" }),
    audit: (deal: Deal, direction: "z" | "f") => shop.audit(billOf(deal).kind, billOf(deal).id, direction),
    async remove(deal: Deal) {
      const { kind, id } = billOf(deal);
      bills.delete(deal);
      return owner(`/${billFacts(kind).serverModule}/del`, { idStr: id });
    },
    /** Ticks what it came in at first, or later. */
    async offer(when: "first" | "later") {
      let items: string[] = [];
      const reply = await edit((draft) => {
        tick(draft, idsOf(when === "first" ? first : later));
        items = draft.items.map(({ id }) => id);
      });
      if (reply.state === "success") offered = items;
      return reply;
    },
    async renameValues() {
      const replies = [];
      for (const [value, id] of valueIds) replies.push(await owner("/attr/save", { id, name: `浅${value}` }));
      return replies.find(({ state }) => state !== "success") ?? replies[0]!;
    },
  };
}
export type Life = Awaited<ReturnType<typeof openLife>>;
