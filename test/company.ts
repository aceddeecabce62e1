/*
 * Runs a whole company for a test: a server, its signed-in owner, and the app's form code acting
 * as the phone. decide sets the rules, openShop makes partners and goods, deal posts a bill to
 * start from, and newBill opens the one made from it. save then holds the same amounts together as
 * shown, stored, printed and opened again. Shops of one company share its database, so close comes
 * last: it checks the books and stops the server.
 */
import { expect } from "vitest";
import { fillTax, sumLines } from "../app/trait/logic/form/lines";
import { setStorageSync } from "../app/trait/storage";
import { billFacts, type BillKind, type BillLine } from "../contract/bills";
import { add } from "../contract/decimal";
import { openBill, type BillOnPhone, type BillWithMoney } from "./billOnPhone";
import { trader, type Line } from "./bills";
import { sign } from "./client";
import { signIn } from "./headless";
import { checkBooks } from "./invariants";
import { addUp, factsIn, readPicture } from "./pencil";
import { startServer } from "./server";

const usual = {
  auto_auditing: "1",
  tax_open: "0",
  tax_price_open: "0",
  tax_rate: "13",
  purchase_tax_open: "0",
  purchase_tax_price_open: "0",
  purchase_tax_rate: "13",
  num_decimal_digits: "2",
  open_price_mem: "1",
  open_chkprice: "0",
};
export type Settings = Partial<typeof usual>;
export const taxed: Settings = { tax_open: "1", purchase_tax_open: "1" };
export const pricedWithTax: Settings = { ...taxed, tax_price_open: "1", purchase_tax_price_open: "1" };

/** How one bill becomes another. */
export interface Road {
  from: BillKind;
  to: BillWithMoney;
  flag: string;
  /** Field that names the bill whose goods it takes. */
  source?: string;
}
/**
 * In each pair the first road is on the customer's side, the second on the supplier's. The copies
 * have no source, as they name no bill whose goods they take. satisfies checks the pairs and still
 * keeps the exact keys for the callers.
 */
export const roads = {
  delivery: [
    { from: "sor", to: "sale", flag: "bySor", source: "source" },
    { from: "bor", to: "purchase", flag: "byBor", source: "source" },
  ],
  return: [
    { from: "sale", to: "reSale", flag: "bySale", source: "sale_id" },
    { from: "purchase", to: "rePurchase", flag: "byPurchase", source: "purchase_id" },
  ],
  copy: [
    { from: "sale", to: "sale", flag: "bySale" },
    { from: "purchase", to: "purchase", flag: "byPurchase" },
  ],
} satisfies Record<string, [Road, Road]>;

/**
 * Amounts come out of the database as text, so they go through Number before they are compared.
 */
export interface Stored {
  id: number;
  total: string;
  actual: string;
  money: string;
}
export type Goods = Pick<Line, "nums" | "price"> & { inBoxes?: true; isOther?: true; isGift?: true };

/** A company with its server, and a phone on which its owner is signed in. */
export async function openCompany() {
  const server = await startServer();
  const owner = await server.login();
  const token = await signIn(server);
  const { db } = server;

  /** Its phones know at once what it has decided. */
  async function decide(settings: Settings = {}) {
    // Starts from the usual settings each time, so one changed by an earlier call falls back
    // unless it is given again.
    server.saveSettings({ ...usual, ...settings });
    setStorageSync("sysCfg", (await owner("/sys_cfg/get")).info);
  }

  /** Two goods for sale: one that also comes in boxes, and another one. */
  function openShop({ price = 12, boxOf = 12 } = {}) {
    const shop = trader(db, owner);
    const prices = { buy: String(price), sell: String(price) };
    const box = shop.add("unit");
    // The id of the new unit goes into both codes, which keeps them different from shop to shop.
    const code = `G${box}`;
    const goods = shop.goods({ code, ...prices, open_multi_unit: 1 });
    // One box holds boxOf pieces, 12 unless told otherwise.
    db.insert("goods_unit", { goods, slot: 1, unit: box, ratio: String(boxOf) });
    const otherCode = `H${box}`;
    const other = shop.goods({ code: otherCode, ...prices });
    const nameOf = (unit: number) => db.get<{ name: string }>("SELECT name FROM unit WHERE id = ?", unit)!.name;
    const units = { piece: nameOf(shop.unit), box: nameOf(box) };

    /** A bill from which others are made, at the amount that was agreed for it. */
    async function deal(from: BillKind, sold: readonly Goods[], agreed?: number) {
      // The same two scales of discount as in post: 1 or 100 for the full price.
      const isFraction = from === "sale" || from === "sor";
      const lines = sold.map(({ nums, price, inBoxes, isOther, isGift }) => ({
        goods: isOther ? other : goods,
        attr: -1,
        unit: inBoxes ? box : shop.unit,
        warehouse: shop.warehouse,
        zp: isGift ? "1" : "0",
        nums,
        price,
        discount: isFraction ? 1 : 100,
        discountprice: price,
        total: Math.round(nums * price * 100) / 100,
      }));
      const code = billFacts(from).billModuleCode!;
      // Tax is filled in by the app's own code, so the posted lines are those that its form would
      // send.
      const whole = fillTax(code, lines as unknown as BillLine[]);
      // Despite its name, discount is the amount due, not what is taken off: lines of 120 agreed
      // at 100 send 100, and without an agreed amount it is the full sum.
      const discount = agreed ?? sumLines(code, whole).totalPrice;
      const { id, reply } = await shop.post(from, whole as unknown as Line[], { discount, deposit: 0 });
      // Stops here if the bill was refused, rather than later at a bill made from id 0.
      expect(reply).toMatchObject({ state: "success" });
      return { id, agreed: discount };
    }

    /** A bill for the shop's partner: empty, or made of one of the other side. */
    async function newBill(kind: BillWithMoney, query = {}) {
      const opened = await openBill(kind, query);
      // Not each kind of bill has all four fields; only those that its form knows are set.
      for (const name of ["customer", "supplier", "account", "warehouse"] as const) {
        if (name in opened.bill.formData) opened.bill.set(name, { id: shop[name], name });
      }
      return opened;
    }

    // The order matters: goods, now an id, replaces the trader's function of that name, which
    // lives on as make.
    return { ...shop, make: shop.goods, goods, code, otherCode, units, deal, newBill };
  }

  /** The words of a printed bill, line by line. */
  async function paperOf(kind: BillKind, id: number) {
    // The paper is fetched by GET, so the signed fields, with the phone's token, travel in the
    // query.
    const asked = sign(server.keys, { type: kind, id, isImg: 1, token });
    const reply = await fetch(`${server.address}/api/prints_new/downPdf?${new URLSearchParams(asked)}`);
    return readPicture(await reply.text());
  }

  /** The amounts of a printed bill's lines, their sum, and what is told below. */
  async function printed(kind: BillWithMoney, id: number) {
    const paper = await paperOf(kind, id);
    // The lines lie between the heading with 金额 and the next row that begins with 合计; what stands
    // below that row is read as facts. The last cell of a row is its amount.
    const start = paper.findIndex((cells) => cells.includes("金额"));
    const end = paper.findIndex(([first], at) => at > start && first === "合计");
    const last = (cells: string[]) => Number(cells.at(-1));
    const facts = factsIn(paper.slice(end + 1));
    return { amounts: paper.slice(start + 1, end).map(last), sum: last(paper[end]!), facts };
  }

  // Ordered by place, since save compares them one by one with the screen and the paper.
  const linesOf = (bill: number) =>
    db.all<{ total: string; tax: string | null; tax_total: string | null }>(
      "SELECT total, tax, tax_total FROM bill_line WHERE bill = ? ORDER BY place",
      bill,
    );

  /** Saves a bill, and holds what was seen on it against what is stored, printed, and seen when it is opened again. */
  async function save(kind: BillWithMoney, opened: BillOnPhone): Promise<Stored> {
    // Screen values are taken before the save, as they are what the stored bill is measured
    // against.
    const shown = await opened.shown();
    const due = opened.due();
    const paid = opened.paid();
    const number = await opened.save();
    const stored = db.get<Stored>(
      "SELECT id, total, actual, money FROM bill WHERE kind = ? AND number = ?",
      kind,
      number,
    )!;
    const lines = linesOf(stored.id);
    // The cart shows them without their tax.
    expect(shown.map(Number), "the lines on the screen").toEqual(lines.map(({ total }) => Number(total)));
    // A line with tax counts with its tax_total, one without by its total: 100 and 113 give 113,
    // 100 and null give 100.
    const amounts = lines.map(({ total, tax_total }) => Number(tax_total ?? total));
    // Summed with add instead of plus, because toBe compares exactly and 0.1 + 0.2 would give
    // 0.30000000000000004.
    const sum = amounts.reduce((all, amount) => add(all, amount), 0);
    expect(Number(stored.total), "the stored sum").toBe(sum);
    expect(Number(stored.actual), "what is stored as due").toBe(due);
    expect(Number(stored.money), "what is stored as paid").toBe(paid);

    const paper = await printed(kind, stored.id);
    expect(paper.amounts, "the printed lines").toEqual(amounts);
    expect(paper.sum, "the printed sum").toBe(sum);
    const hasDiscount = paper.facts.some(([label]) => label === "折后金额" || label === "优惠金额");
    // Works both ways: a discount must be printed when less or more than the sum is due, and must
    // not be when both are equal.
    expect(hasDiscount, "a discount on paper").toBe(due !== sum);
    addUp(paper.facts, paper.sum);

    const again = await openBill(kind, { id: String(stored.id) });
    expect(await again.shown(), "the lines, opened again").toEqual(shown);
    expect(again.due(), "what is due, opened again").toBe(due);
    again.leave();
    return stored;
  }

  async function approve(kind: BillWithMoney, id: number) {
    const asked = { idStr: id, direction: "z", forceAud: 0 };
    const reply = await owner(`/${billFacts(kind).serverModule}/auditing`, asked);
    expect(reply).toMatchObject({ state: "success" });
  }

  async function close() {
    // The check asks the server through the owner, so it has to come before the server is closed.
    await checkBooks(db, owner);
    await server.close();
  }
  return { db, owner, decide, openShop, linesOf, paperOf, save, approve, close };
}
export type Company = Awaited<ReturnType<typeof openCompany>>;
export type Shop = ReturnType<Company["openShop"]>;
