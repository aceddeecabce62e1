/*
 * Tells short stories of a bill as a table and checks what is due at the end of each. A story
 * names its ways: a new bill, or one made from another by the roads of the company. Each way
 * becomes a test of its own, which sets up the shop, runs the steps one after the other on the
 * open bill, compares the sum and saves. After the table come tests for what doesn't fit it, such
 * as rounding, cost prices, receipts and payments. The company is shared, so each test decides its
 * settings first.
 */
import { add } from "@contract/decimal";
import { billFacts } from "@contract/bills";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { chooseUnit, openBill, type BillOnPhone, type Drawer, type LineEditor } from "../../../test/billOnPhone";
import {
  openCompany,
  pricedWithTax,
  roads,
  taxed,
  type Company,
  type Goods,
  type Road,
  type Settings,
  type Shop,
} from "../../../test/company";
import { allAnswered } from "../../trait/openQuestions";

let company: Company;
beforeAll(async () => {
  company = await openCompany();
});
afterAll(() => company?.close());

/**
 * One thing a user does. The shop is handed in as well, because codes, goods and units are known
 * only when the test runs.
 */
type Step = (bill: BillOnPhone, shop: Shop) => Promise<unknown>;

const scan: Step = (bill, { code }) => bill.scan(code);
const scanOther: Step = (bill, { otherCode }) => bill.scan(otherCode);
function agree(amount: number): Step {
  return (bill) => bill.agree(amount);
}
const payAll: Step = (bill) => bill.payAll();
function count(nums: number): Step {
  return (bill) => bill.count(nums);
}
function edit(change: (editor: LineEditor) => unknown): Step {
  return (bill) => bill.edit(change);
}
function choose(change: (drawer: Drawer) => unknown): Step {
  return (bill, { goods }) => bill.choose(goods, change);
}
/**
 * Changes the unit, then the number. Normally it waits in between until the questions are
 * answered; in a hurry the number is typed while the price of the new unit is still on its way.
 */
function countIn(unit: "piece" | "box", nums: number, isHurried = false): Step {
  return (bill, { units }) =>
    bill.edit(async (editor) => {
      await chooseUnit(editor, units[unit]);
      if (!isHurried) await allAnswered();
      editor.setNums(nums);
    });
}
/** Seven pieces are boxes by mistake, and pieces again. */
const mistakeUnit: Step[] = [countIn("box", 7), countIn("piece", 7)];
const give = (isGift: boolean) => edit((editor) => editor.setGift(isGift));
/** The bill is saved, and opened another day. */
const later = "later";

type Way = "new" | keyof typeof roads;
interface Story {
  ways: Way[];
  /** What the shop's goods cost by the list; 12 unless told otherwise. */
  price?: number;
  /**
   * Pieces in a box. The stories without it count twelve: two boxes at 12 a piece are 2 x 12 x 12
   * = 288.
   */
  boxOf?: number;
  settings?: Settings;
  /** A piece went to the same partner at this price before. */
  before?: number;
  /** The bill from which the new one is made, and what was agreed for it: its sum unless told otherwise. */
  sold?: Goods[];
  agreed?: number;
  /** So many pieces of it have gone already. */
  gone?: { nums: number; price: number; total: number; tax?: number; tax_total?: number };
  /** Decided only then. */
  since?: Settings;
  steps: (Step | typeof later)[];
  due: number;
  /**
   * Checked only where it is told. Two pieces at 69 are 138 and all paid; agreeing on 100 takes
   * the payment down to 100. One more piece ends that agreement, so 3 x 69 = 207 is due, but the
   * payment stays at 100.
   */
  paid?: number;
  /** Amount and tax of the first line. */
  line?: [total: number, tax: number];
}

const made: Way[] = ["delivery", "return", "copy"];
/**
 * Without the copy: these stories depend on what was agreed or has gone on the bill behind them.
 */
const taken: Way[] = ["delivery", "return"];
/**
 * 960 by their price. 570 typed for ten makes 57 each, so nine are 513 and, another day, eight are
 * 456. The 576 agreed before no longer counts.
 */
const pans: Goods[] = [{ nums: 10, price: 96 }];
/**
 * 120 by their price, 6 each when 60 is agreed. Only the ten share in that: other goods or an
 * eleventh cup add their full 12, which makes 72. Five cups and other goods are 30 + 12 = 42.
 */
const cups: Goods[] = [{ nums: 10, price: 12 }];
/**
 * 100, or 113 with 13 percent tax. The agreed sum outlives a change of the tax setting in either
 * direction: nine of ten are 101.70 or 90.
 */
const tens: Goods[] = [{ nums: 10, price: 10 }];
/**
 * Sold after all, the gift of an order costs the 12 of the list, 24 in all. On a return it keeps
 * its 0, as nothing was paid for it, and 12 is due.
 */
const giftAndOther: Goods[] = [
  { nums: 1, price: 0, isGift: true },
  { nums: 1, price: 12, isOther: true },
];
/**
 * At 60 a box, a piece is 5, whatever the partner paid for single pieces before. With a thousand
 * in it for 8, a piece is 0.008: the 995 that are left come to 7.96, although the five that went
 * were priced at a rounded 0.01.
 */
const boxAt = (price: number): Goods[] => [{ nums: 1, price, inBoxes: true }];

/**
 * Some sums in full. The nail: 0.35 bears 0.0455 tax, shown as 0.05, but a thousand bear 45.50 and
 * not 50. At 7.50 with tax, a hundred are 750, of which 86.28 is tax; at a rate of 6 the net price
 * of 6.64 stays, and 664 + 39.84 = 703.84. The box for 791.21 is 894.07 with tax, and four of its
 * twelve pieces are a third of it, 298.02, whatever the other eight went for.
 */
const stories: Record<string, Story> = {
  "Ten pans for 960 at 576: 570 typed, and nine of them": {
    ways: made,
    sold: pans,
    agreed: 576,
    steps: [agree(570), count(9)],
    due: 513,
  },
  "Ten pans for 960 at 576: 570 typed, nine of them, and eight another day": {
    ways: taken,
    sold: pans,
    agreed: 576,
    steps: [agree(570), count(9), later, count(8)],
    due: 456,
  },
  "Ten cups for 120 at 60: 55 typed, and nine of them": {
    ways: made,
    sold: cups,
    agreed: 60,
    steps: [agree(55), count(9)],
    due: 49.5,
  },
  "Ten cups for 120 at 60: fewer, and all of them again": {
    ways: made,
    sold: cups,
    agreed: 60,
    steps: [count(1), count(7), count(10)],
    due: 60,
  },
  "Ten cups for 120 at 60, and other goods for 12": {
    ways: made,
    sold: cups,
    agreed: 60,
    steps: [scanOther],
    due: 72,
  },
  "Ten cups for 120 at 60, and one more of them": {
    ways: ["delivery", "copy"],
    sold: cups,
    agreed: 60,
    steps: [scan],
    due: 72,
  },
  "Ten cups and other goods for 132 at 66: one more cup in place of the others": {
    ways: ["delivery", "copy"],
    sold: [...cups, { nums: 1, price: 12, isOther: true }],
    agreed: 66,
    steps: [scan, (bill) => bill.remove(1)],
    due: 72,
  },
  "Six left of ten cups for 120 at 60, one more of them, which goes again another day": {
    ways: ["delivery"],
    sold: cups,
    agreed: 60,
    gone: { nums: 4, price: 12, total: 48 },
    steps: [scan, later, count(6)],
    due: 36,
  },
  "Ten cups for 120 at 60, other goods for 12, and five cups": {
    ways: made,
    sold: cups,
    agreed: 60,
    steps: [scanOther, count(5)],
    due: 42,
  },
  "Ten cups for 120 at 60, and other goods for 12, which go again another day": {
    ways: taken,
    sold: cups,
    agreed: 60,
    steps: [scanOther, later, (bill) => bill.remove(1)],
    due: 60,
  },
  "Ten cups for 120 at 60, other goods for 12, and five cups another day": {
    ways: taken,
    sold: cups,
    agreed: 60,
    steps: [scanOther, later, count(5)],
    due: 42,
  },
  "A box for 60 as twelve pieces": {
    ways: taken,
    before: 9.02,
    sold: boxAt(60),
    steps: [countIn("piece", 12)],
    due: 60,
  },
  "A box for 60 at 48, and six pieces of it": {
    ways: taken,
    before: 9.02,
    sold: boxAt(60),
    agreed: 48,
    steps: [countIn("piece", 6)],
    due: 24,
  },
  "Seven pieces for 21, boxes by mistake": {
    ways: made,
    before: 9.02,
    sold: [{ nums: 7, price: 3 }],
    steps: mistakeUnit,
    due: 21,
  },
  "20 typed for seven pieces, boxes by mistake": {
    ways: ["new"],
    steps: [scan, count(7), edit((editor) => editor.setFigure("setAmount", 20)), ...mistakeUnit],
    due: 20,
  },
  "20 typed for seven pieces, boxes by mistake another day": {
    ways: ["new"],
    steps: [scan, count(7), edit((editor) => editor.setFigure("setAmount", 20)), later, ...mistakeUnit],
    due: 20,
  },
  "Seven pieces at 3 less a tenth, boxes by mistake, whose price is still on its way": {
    ways: ["new"],
    steps: [
      scan,
      count(7),
      edit((editor) => {
        // 3 less a tenth is 2.70, and seven of them are 18.90.
        editor.setFigure("setPrice", 3);
        editor.setFigure("setDiscount", 90);
      }),
      (bill, { units }) =>
        bill.edit(async (editor) => {
          // No waiting between the two changes, so answers for the box and for the piece may come
          // when pieces are back. Neither may displace the typed price and discount.
          await chooseUnit(editor, units.box);
          await chooseUnit(editor, units.piece);
        }),
    ],
    due: 18.9,
  },
  "A tenth off, and boxes in place of pieces": {
    ways: ["new"],
    before: 10,
    steps: [scan, edit((editor) => editor.setFigure("setDiscount", 90)), countIn("box", 1)],
    due: 108,
  },
  "A box at 100 and a piece at 9, as often as the unit changes": {
    ways: ["new"],
    steps: [
      scan,
      edit((editor) => editor.setFigure("setPrice", 9)),
      countIn("box", 1),
      edit((editor) => editor.setFigure("setPrice", 100)),
      countIn("piece", 1),
      countIn("box", 1),
      countIn("piece", 2),
    ],
    due: 18,
  },
  "Seven pieces at a typed 3, boxes by mistake, in the drawer": {
    ways: ["new"],
    steps: [
      (bill, { goods, units }) =>
        bill.choose(goods, async (drawer) => {
          // The same mistake as on a line of the bill, but made before the goods are on it. The
          // typed 3 has to survive there too.
          drawer.setNums(7);
          drawer.setFigure("setPrice", 3);
          await chooseUnit(drawer, units.box);
          await chooseUnit(drawer, units.piece);
        }),
    ],
    due: 21,
  },
  "A gift by mistake, of which 20 was typed for seven": {
    ways: ["new"],
    steps: [scan, count(7), edit((editor) => editor.setFigure("setAmount", 20)), give(true), give(false)],
    due: 20,
  },
  "A gift that is sold another day, and other goods for 12": {
    ways: ["new"],
    steps: [scan, scanOther, give(true), later, give(false)],
    due: 24,
  },
  "An order's gift that is sold, and other goods for 12": {
    ways: ["delivery"],
    sold: giftAndOther,
    steps: [give(false)],
    due: 24,
  },
  "A gift that comes back as if it had been sold, and other goods for 12": {
    ways: ["return"],
    sold: giftAndOther,
    steps: [give(false)],
    due: 12,
  },
  "A gift at 3 that is counted in boxes by mistake, and is none": {
    ways: ["new"],
    steps: [
      scan,
      edit((editor) => editor.setFigure("setPrice", 3)),
      give(true),
      countIn("box", 1),
      countIn("piece", 7),
      give(false),
    ],
    due: 21,
  },

  "113 agreed with tax, which is switched off since": {
    ways: taken,
    settings: taxed,
    sold: tens,
    since: {},
    steps: [],
    due: 113,
  },
  "113 agreed with tax, which is switched off since, and nine of ten": {
    ways: taken,
    settings: taxed,
    sold: tens,
    since: {},
    steps: [count(9)],
    due: 101.7,
  },
  "100 agreed without tax, which is switched on since": {
    ways: taken,
    sold: tens,
    since: taxed,
    steps: [],
    due: 100,
  },
  "100 agreed without tax, which is switched on since, and nine of ten": {
    ways: taken,
    sold: tens,
    since: taxed,
    steps: [count(9)],
    due: 90,
  },

  "A nail for 0.35 with 0.05 tax, and a thousand of them": {
    ways: ["delivery", "copy"],
    settings: taxed,
    sold: [{ nums: 1, price: 0.35 }],
    steps: [count(1000)],
    due: 395.5,
    line: [350, 45.5],
  },
  "0.35 typed for a nail, and a thousand of them": {
    ways: ["new"],
    settings: taxed,
    steps: [scan, edit((editor) => editor.setFigure("setAmount", 0.35)), count(1000)],
    due: 395.5,
    line: [350, 45.5],
  },
  "0.35 typed for a nail in the drawer, and a thousand of them": {
    ways: ["new"],
    settings: taxed,
    steps: [
      choose((drawer) => {
        // The number comes first, as 0.35 is meant for one nail. The thousand are counted later,
        // on the bill.
        drawer.setNums(1);
        drawer.setMoney(0.35);
      }),
      count(1000),
    ],
    due: 395.5,
    line: [350, 45.5],
  },
  "10 typed for three": {
    ways: ["new"],
    settings: taxed,
    steps: [scan, count(3), edit((editor) => editor.setFigure("setAmount", 10))],
    due: 11.3,
    line: [10, 1.3],
  },
  "995 pieces left of a box of a thousand for 8": {
    ways: taken,
    boxOf: 1000,
    sold: boxAt(8),
    gone: { nums: 5, price: 0.01, total: 0.04 },
    steps: [],
    due: 7.96,
  },
  "995 pieces left of a box of a thousand for 8, and a thousand more": {
    ways: ["delivery"],
    boxOf: 1000,
    sold: boxAt(8),
    gone: { nums: 5, price: 0.01, total: 0.04 },
    steps: [count(1995)],
    due: 15.96,
  },

  "100 at 7.50 with tax": {
    ways: ["new"],
    settings: pricedWithTax,
    price: 7.5,
    steps: [scan, count(100)],
    due: 750,
    line: [663.72, 86.28],
  },
  "100 at 7.50 with tax, whose rate becomes 6": {
    ways: ["new"],
    settings: pricedWithTax,
    price: 7.5,
    steps: [scan, count(100), edit((editor) => editor.setFigure("setTaxRate", 6))],
    due: 703.84,
    line: [664, 39.84],
  },
  "100 at 7.50 with tax, whose rate becomes 6 in the drawer": {
    ways: ["new"],
    settings: pricedWithTax,
    price: 7.5,
    steps: [
      choose((drawer) => {
        drawer.setNums(100);
        // Has to give the same 703.84 as the change on the bill itself.
        drawer.chooser.figures.setTaxRate(drawer.line, 6);
      }),
    ],
    due: 703.84,
    line: [664, 39.84],
  },
  "A box for 791.21 and its tax, of which eight of twelve pieces went at their own price": {
    ways: taken,
    settings: taxed,
    sold: boxAt(791.21),
    gone: { nums: 8, price: 70, total: 560, tax: 72.8, tax_total: 632.8 },
    steps: [],
    due: 298.02,
  },
  "Two boxes of twelve, typed before their price is known": {
    ways: ["new"],
    steps: [scan, countIn("box", 2, true)],
    due: 288,
  },
  "All of 138 paid, 100 agreed, and one piece more": {
    ways: ["new"],
    price: 69,
    steps: [scan, count(2), payAll, agree(100), scan],
    due: 207,
    paid: 100,
  },
  "All of 138 paid, 100 agreed another day, and one piece more": {
    ways: ["new"],
    price: 69,
    steps: [scan, count(2), payAll, later, agree(100), scan],
    due: 207,
    paid: 100,
  },
};

/**
 * A new bill comes from nowhere, so these roads have only an end. The missing "from" is what the
 * test goes by later.
 */
const newBills: Pick<Road, "to">[] = [{ to: "sale" }, { to: "purchase" }];
/**
 * One row for each story, way and road. The name carries the way and the kind of bill, so that a
 * failure tells which one it was.
 */
const rows = Object.entries(stories).flatMap(([name, story]) =>
  story.ways.flatMap((way) => {
    const ends: (Pick<Road, "to"> & Partial<Road>)[] = way === "new" ? newBills : roads[way];
    return ends.map((road) => [`${name} (${way}: ${road.to})`, story, road] as const);
  }),
);

/** What the new bill is made of, as the table tells it. */
async function openMade(shop: Shop, story: Story, { from, to, flag, source }: Road) {
  // The order counts: the first bill is dealt under the old settings, then some of it goes, and
  // only then are the settings changed. The new bill is opened last and meets all of this.
  const { id } = await shop.deal(from, story.sold!, story.agreed);
  // The part that has gone is posted as a bill of the same kind as the new one, tied to the first
  // by its id in the field that the road names.
  if (story.gone) await shop.post(to, [{ goods: shop.goods, ...story.gone }], { [source!]: id });
  if (story.since) await company.decide(story.since);
  return openBill(to, { id: String(id), [flag]: "" });
}

test.each(rows)("%s", async (_, story, road) => {
  // Called for stories without settings too, so that those of the row before don't linger.
  await company.decide(story.settings);
  const shop = company.openShop(story);
  const { to } = road;
  if (story.before) {
    const isSale = to === "sale" || to === "reSale";
    // The earlier price comes from the partner's own side: a sale for customers, a purchase for
    // suppliers, also when the bill under test is a return.
    await shop.post(isSale ? "sale" : "purchase", [{ goods: shop.goods, nums: 1, price: story.before }]);
  }
  let bill = await (road.from ? openMade(shop, story, road as Road) : shop.newBill(to));
  for (const step of story.steps) {
    // Saves and opens the stored bill by its id. The steps after it work on the new form, so they
    // see only what was stored.
    if (step === later) bill = await openBill(to, { id: String((await company.save(to, bill)).id) });
    else await step(bill, shop);
  }
  expect(bill.due()).toBe(story.due);
  if (story.paid !== undefined) expect(bill.paid()).toBe(story.paid);
  // Whatever the story, its bill has to be accepted by the server, and the stored lines are looked
  // at as well as the form.
  const { id } = await company.save(to, bill);
  const lines = company.linesOf(id);
  // Total and tax have to add up to the cent on each stored line. Where no sum with tax is stored,
  // the total stands for it, which holds only if the tax is nothing. The decimal add keeps binary
  // fractions out of the comparison.
  for (const { total, tax, tax_total } of lines) expect(Number(tax_total ?? total)).toBe(add(total, tax));
  const [first] = lines;
  if (story.line) expect([first!.total, first!.tax].map(Number)).toEqual(story.line);
});

test.each(["sale", "purchase"] as const)("four goods at 9.99, 1.23 of each, on a new %s", async (kind) => {
  await company.decide();
  const shop = company.openShop();
  const bill = await shop.newBill(kind);
  for (const name of ["A", "B", "C", "D"]) {
    const code = name + shop.code;
    shop.make({ code, buy: "9.99", sell: "9.99" });
    await bill.scan(code);
    // The goods scanned last are the last line, so the index grows with each round.
    await bill.count(1.23, bill.lines().length - 1);
  }
  expect(await bill.shown()).toEqual(["12.28", "12.28", "12.28", "12.28"]);
  // 9.99 x 1.23 is 12.2877 and stands as 12.28 on a line. The sum is taken from the lines as
  // shown, 4 x 12.28 = 49.12; the exact products would give 49.15.
  expect(bill.due()).toBe(49.12);
  await company.save(kind, bill);
});

test.each([
  { from: "sale", to: "purchase", flag: "bySale" },
  { from: "purchase", to: "sale", flag: "byPurchase" },
] as const)("a $from at 20 with tax, as typed, becomes a $to at 12.35 without", async ({ from, to, flag }) => {
  await company.decide(taxed);
  const shop = company.openShop({ price: 12.35 });
  const source = await shop.newBill(from);
  await source.scan(shop.code);
  // Typed on the first bill only. The other side of the trade has its own price, so neither the 20
  // nor the fact that it contained tax may be carried over.
  await source.edit((editor) => editor.setFigure("setTaxPrice", 20));
  const { id } = await company.save(from, source);

  const turned = await shop.newBill(to, { id: String(id), [flag]: "" });
  const stored = await company.save(to, turned);
  const again = await openBill(to, { id: String(stored.id) });
  // A hundred pieces bring out a tax that was rounded for one: 12.35 bears 1.6055, and a hundred
  // of them bear 160.55 on 1235, in all 1395.55. From a rounded 1.61 it would be 1396.
  await again.count(100);
  expect(again.due()).toBe(1395.55);
  await company.save(to, again);
});

test("what is bought at 11.30 with tax costs 10.00, and may be sold at 12.00", async () => {
  await company.decide({ ...pricedWithTax, open_chkprice: "1" });
  const shop = company.openShop({ price: 12 });
  // Buying costs 11.30 with tax, which is 10.00 without at 13 percent. The selling price stays at
  // 12.
  company.db.update("goods", shop.goods, { buy: "11.3" });
  // Sold before it was bought, too.
  for (const kind of ["sale", "purchase", "purchase", "sale"] as const) {
    const bill = await shop.newBill(kind);
    await bill.scan(shop.code);
    const { id } = await company.save(kind, bill);
    // Sales and purchases may move the stock in opposite directions, hence the abs. One piece is
    // moved per bill, so the sum is its cost without tax, also for the sale that came before any
    // purchase.
    const moved = company.db.get("SELECT decimal(abs(sum(cost))) AS cost FROM book_stock WHERE bill = ?", id);
    expect(moved, kind).toEqual({ cost: "10" });
  }
  const asked = { code: shop.code, type: 10, warehouse: shop.warehouse, person: "", saleType: "" };
  expect((await company.owner("/goods/getByCode", asked)).info, "for 其他入库").toMatchObject({ price: "10" });
});

test("a receipt tells both prices of a line with their tax", async () => {
  await company.decide(taxed);
  const shop = company.openShop({ price: 10 });
  const bill = await shop.newBill("sale");
  await bill.scan(shop.code);
  await bill.edit((editor) => editor.setFigure("setDiscount", 90));
  const { id } = await company.save("sale", bill);
  const { info } = await company.owner("/prints/getData", { id });
  const { goods, alltotal, actual } = (info as { data: { goods: object[]; alltotal: string; actual: string } }).data;
  // 10 and its tax are 11.30. A tenth off makes 9, with tax 10.17, and both sums below the lines
  // agree with that.
  expect(goods).toMatchObject([{ price: "11.30", discountPrice: "10.17", total: "10.17" }]);
  expect([alltotal, actual]).toEqual(["10.17", "10.17"]);
});

test.each(["sale", "purchase", "reSale", "rePurchase"] as const)(
  "all of a %s stays paid after another partner by mistake",
  async (kind) => {
    await company.decide();
    const shop = company.openShop({ price: 130 });
    const partner = billFacts(kind).partner!;
    // Gives the shop's own partner a price of 60. The right one is added later and pays the 130 of
    // the list.
    await shop.post(partner === "customer" ? "sale" : "purchase", [{ goods: shop.goods, nums: 1, price: 60 }]);
    const bill = await shop.newBill(kind);
    const right = shop.add(partner);
    async function pick(id: number, due: number) {
      bill.bill.set(partner, { id, name: partner });
      // Both are awaited together: the payment has to follow the sum each time the partner
      // changes.
      await vi.waitFor(() => expect([bill.due(), bill.paid()]).toEqual([due, due]));
    }
    // Nothing is on the bill yet, so due and paid are 0.
    await pick(right, 0);
    await bill.scan(shop.code);
    await bill.payAll();
    // The mistake: 130 was paid in full, so "all" now means 60, and 130 again when the right
    // partner is back.
    await pick(shop[partner], 60);
    await pick(right, 130);
    // One piece more is another matter.
    await pick(shop[partner], 60);
    await bill.count(3);
    // Three at 60 are 180, but the 60 stays. A payment follows another price for the same goods,
    // not a greater number of them.
    expect([bill.due(), bill.paid()]).toEqual([180, 60]);
    // Left without saving, as only the form was of interest here.
    bill.leave();
  },
);
