/*
 * Plays bills against a running test server: a source is posted, then turned into other bills part
 * by part, and the parts must add up to it. Each story runs on every road with both ways of
 * approval, through the code behind the screen: load what is left, change the lines, let the money
 * follow, post its record. What a load offers depends on the parts saved before, so their order
 * counts. The last tests look at the money alone: typed amounts, points, and stored bills opened
 * again. One server and its settings are shared by all.
 */
import type { GoodsBill } from "@contract/replies/loadedBills";
import { billFacts, type BillLine, type BillKind } from "@contract/bills";
import { sub } from "@contract/decimal";
import { sumOf } from "@contract/spread";
import type { SysCfg } from "@contract/sysCfg";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { trader, type Line } from "../../../test/bills";
import type { Ask } from "../../../test/client";
import { checkBooks } from "../../../test/invariants";
import { startServer } from "../../../test/server";
import { fillTax, getTab, loadCall, readSource, sumAdded, sumLines, takeLoaded } from "../../trait/logic/form";
import { lineFigures } from "../../trait/logic/goods/figures";
import { setStorageSync } from "../../trait/storage";
import { useBillMoney } from "./billMoney";
import { useBillRefund } from "./billRefund";

// Nothing is reloaded here.
vi.mock(import("../../trait/drafts"), async (load) => ({
  ...(await load()),
  keepPart: <T extends object>(_: string, state: T) => state,
}));

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  owner = await server.login();
});
const usual = {
  auto_auditing: "1",
  enable_batch: "0",
  tax_open: "0",
  tax_price_open: "0",
  integral_open: "1",
  integral_proportion: "1",
};
// The books are checked while the settings of the test still hold. Then the usual ones return, as
// the next test uses the same server.
afterEach(async () => {
  await checkBooks(server.db, owner);
  server.saveSettings(usual);
});
afterAll(() => server?.close());

/** Bills that are made of others in parts. */
const roads = [
  { from: "sor", code: "xsyd", to: "sale", flag: "bySor" },
  { from: "bor", code: "jhyd", to: "purchase", flag: "byBor" },
  { from: "sale", code: "xs", to: "reSale", flag: "bySale" },
  { from: "purchase", code: "jh", to: "rePurchase", flag: "byPurchase" },
] as const satisfies { from: BillKind; code: string; to: BillKind; flag: string }[];

interface Part {
  /** The lines as they are offered: "quantity@amount", with tax where there is one. */
  offered: string;
  /** How much of each line goes now; pieces out of a carton have a price of their own. The others go whole. */
  take?: (number | { pieces: number; price: number; total: number })[];
  /** One of other goods, which the source has not, goes along at this price. */
  added?: number;
  /** After the discount. */
  due: number;
}
/**
 * Told once and played on all roads, so an amount has to come out the same for sales, purchases
 * and returns. The `due` of the parts adds up to the agreed amount plus what was added: 43.33 and
 * 66.67 are the agreed 100 and other goods for 10.
 */
interface Story {
  lines: (Partial<BillLine> & { nums: number; price: number })[];
  /** What was agreed for all of them. */
  agreed?: number;
  /** Paid when they were ordered; all unless told otherwise. */
  prepaid?: number;
  /** The lines are in cartons that hold so many. */
  carton?: number;
  settings?: Record<string, string>;
  /**
   * Played in this order: what one part offers is what those before it have left.
   */
  parts: Part[];
}

const gift = { nums: 1, price: 0, zp: 1 as const };
/**
 * Both sides get the same rate, because a story runs on sale and purchase roads alike: 7 at 3.33
 * are 23.31, and 26.34 with 13 percent on either.
 */
const taxes = { tax_open: "1", purchase_tax_open: "1", tax_rate: "13", purchase_tax_rate: "13" };

/**
 * Each `due` is a share of what is left, so that rounding does not pile up: of 10 for three pieces
 * the first takes 3.33, the second half of 6.67, which is 3.34, and the last the remaining 3.33.
 * An agreed amount is shared out in the same way, while the offered lines keep their own: with 100
 * agreed for 120, one of three is still offered at 40 but due at 33.33.
 */
const stories: Record<string, Story> = {
  "ten and one free": {
    lines: [{ nums: 10, price: 12 }, gift],
    parts: [
      { offered: "10@120 1@0", take: [5], due: 60 },
      { offered: "5@60", take: [4], due: 48 },
      { offered: "1@12", due: 12 },
    ],
  },
  "one free, which goes last": {
    lines: [gift, { nums: 10, price: 12 }],
    parts: [
      { offered: "1@0 10@120", take: [0, 4], due: 48 },
      { offered: "1@0 6@72", due: 72 },
    ],
  },
  "the same for two prices, the cheaper first": {
    lines: [
      { nums: 5, price: 10 },
      { nums: 5, price: 8 },
    ],
    parts: [
      { offered: "5@50 5@40", take: [0, 4], due: 32 },
      { offered: "5@50 1@8", take: [2], due: 28 },
      { offered: "3@30", due: 30 },
    ],
  },
  "from two batches, the later first": {
    settings: { enable_batch: "1" },
    lines: [
      { nums: 5, price: 10, batch: "B1" },
      { nums: 5, price: 10, batch: "B2" },
    ],
    parts: [
      { offered: "5@50 5@50", take: [0], due: 50 },
      { offered: "5@50", take: [1], due: 10 },
      { offered: "4@40", due: 40 },
    ],
  },
  "twenty cartons, of which five boxes go first": {
    carton: 24,
    lines: [{ nums: 20, price: 100 }],
    parts: [
      { offered: "20@2000", take: [{ pieces: 5, price: 4.17, total: 20.83 }], due: 20.83 },
      { offered: "475@1979.17", due: 1979.17 },
    ],
  },
  "boxes of a thousand pieces that cost less than a cent": {
    carton: 1000,
    lines: [{ nums: 10, price: 8 }],
    parts: [
      { offered: "10@80", take: [{ pieces: 5, price: 0.01, total: 0.04 }], due: 0.04 },
      { offered: "9995@79.96", take: [5000], due: 40 },
      { offered: "4995@39.96", due: 39.96 },
    ],
  },
  "three for ten": {
    lines: [{ nums: 3, price: 3.33, total: 10 }],
    parts: [
      { offered: "3@10", take: [1], due: 3.33 },
      { offered: "2@6.67", take: [1], due: 3.34 },
      { offered: "1@3.33", due: 3.33 },
    ],
  },
  "weighed goods, whose amount was cut": {
    lines: [{ nums: 20.5, price: 5.35, total: 109.67 }],
    parts: [
      { offered: "20.5@109.67", take: [2], due: 10.7 },
      { offered: "18.5@98.97", take: [7.3], due: 39.05 },
      { offered: "11.2@59.92", due: 59.92 },
    ],
  },
  "the same goods weighed twice, of which a part is more than the first line has left": {
    lines: [
      { nums: 1.7, price: 5.35, total: 9.09 },
      { nums: 2.5, price: 5.35, total: 13.37 },
    ],
    parts: [
      { offered: "1.7@9.09 2.5@13.37", take: [1, 1.25], due: 12.04 },
      { offered: "1.95@10.42", due: 10.42 },
    ],
  },
  "three for two cents, of which the last gets nothing": {
    lines: [{ nums: 3, price: 0.01, total: 0.02 }],
    parts: [
      { offered: "3@0.02", take: [1], due: 0.01 },
      { offered: "2@0.01", take: [1], due: 0.01 },
      { offered: "1@0", due: 0 },
    ],
  },
  "three of 40 agreed at 100, with a point for every ten": {
    settings: { integral_proportion: "0.1" },
    lines: [{ nums: 3, price: 40 }],
    agreed: 100,
    parts: [
      { offered: "3@120", take: [1], due: 33.33 },
      { offered: "2@80", take: [1], due: 33.34 },
      { offered: "1@40", due: 33.33 },
    ],
  },
  "three of 40 agreed at 100, the first along with other goods": {
    lines: [{ nums: 3, price: 40 }],
    agreed: 100,
    parts: [
      { offered: "3@120", take: [1], added: 10, due: 43.33 },
      { offered: "2@80", due: 66.67 },
    ],
  },
  "from two warehouses, the farther first, and not all of it paid": {
    lines: [
      { nums: 5, price: 12, warehouse: "near" },
      { nums: 5, price: 12, warehouse: "far" },
    ],
    prepaid: 50,
    parts: [
      { offered: "5@60 5@60", take: [0, 4], due: 48 },
      { offered: "5@60 1@12", take: [0], due: 12 },
      { offered: "5@60", due: 60 },
    ],
  },
  "goods for 120 sold at 60": {
    lines: [{ nums: 10, price: 12 }],
    agreed: 60,
    parts: [
      { offered: "10@120", take: [9], due: 54 },
      { offered: "1@12", due: 6 },
    ],
  },
  "seven with tax": {
    settings: taxes,
    lines: [{ nums: 7, price: 3.33 }],
    parts: [
      { offered: "7@26.34", take: [2], due: 7.53 },
      { offered: "5@18.81", take: [3], due: 11.29 },
      { offered: "2@7.52", due: 7.52 },
    ],
  },
  "everything at once: tax, a free one, two prices, an agreed amount": {
    settings: taxes,
    lines: [gift, { nums: 6, price: 10 }, { nums: 3, price: 7 }],
    // 67.80 and 23.73 with tax
    agreed: 90,
    parts: [
      { offered: "1@0 6@67.8 3@23.73", take: [1, 0, 2], due: 15.56 },
      { offered: "6@67.8 1@7.91", take: [5], due: 63.33 },
      { offered: "1@11.3", due: 11.11 },
    ],
  },
};

/** Of a bill, or of those made from it: what lines of its goods hold, and what the heads say of all. */
const sumsOf = (where: string, source: number) => ({
  ...server.db.get<Record<string, string>>(
    `SELECT decimal(sum(base)) AS base, decimal(sum(line.total)) AS total, decimal(sum(tax)) AS tax,
       decimal(sum(tax_total)) AS tax_total FROM bill JOIN bill_line line ON line.bill = bill.id
     WHERE ${where} = ? AND goods IN (SELECT goods FROM bill_line WHERE bill = ?)`,
    source,
    source,
  )!,
  ...server.db.get<Record<string, string>>(
    `SELECT decimal(sum(discount)) AS discount, decimal(sum(deposit)) AS deposit, decimal(sum(integral_val)) AS points
     FROM bill WHERE ${where} = ?`,
    source,
  )!,
});

const approvals = [
  { approved: "at once", auto_auditing: "1" },
  { approved: "by hand, all at the end", auto_auditing: "0" },
];

test.each(
  Object.entries(stories).flatMap(([name, story]) =>
    roads.flatMap((road) => approvals.map((approval) => ({ name, story, ...road, ...approval }))),
  ),
)(
  "$name: a $from becomes a $to in parts, approved $approved, which add up to the whole",
  async ({ story, from, code, to, flag, auto_auditing }) => {
    // The usual settings come first, so the source is posted with automatic approval in both runs.
    server.saveSettings({ ...usual, ...story.settings });
    const sysCfg = (await owner("/sys_cfg/get")).info as SysCfg;
    setStorageSync("sysCfg", sysCfg);
    const shop = trader(server.db, owner);
    const goods = shop.goods();
    const other = shop.goods();
    const carton = story.carton && shop.add("unit");
    if (carton) server.db.insert("goods_unit", { goods, slot: 1, unit: carton, ratio: String(story.carton) });
    const far = shop.add("warehouse");
    // The order of the spread matters: a total in the story replaces the computed one, as with
    // three at 3.33 that cost 10 and not 9.99. The warehouse comes after it, to turn "near" and
    // "far" into stored ones. The carton is a unit of the story's goods alone; other goods go by
    // the piece.
    const lineOf = (of: number, line: Story["lines"][number]) =>
      ({
        goods: of,
        attr: -1,
        unit: (of === goods && carton) || shop.unit,
        discount: 100,
        discountprice: line.price,
        total: Math.round(line.nums * line.price * 100) / 100,
        ...line,
        warehouse: line.warehouse === "far" ? far : shop.warehouse,
      }) as unknown as BillLine;
    const whole = fillTax(
      code,
      story.lines.map((line) => lineOf(goods, line)),
    );
    // Without an agreed amount the sum of the lines counts, with tax where there is one, which is
    // why the tax is filled in before.
    const agreed = story.agreed ?? sumLines(code, whole).totalPrice;
    const isOrder = from === "sor" || from === "bor";
    // Sales and purchases that are given back have no deposit to use up; an order counts as fully
    // paid unless the story says less.
    let prepaid = isOrder ? (story.prepaid ?? agreed) : 0;
    const { id, reply } = await shop.post(from, whole as unknown as Line[], { discount: agreed, deposit: prepaid });
    expect(reply).toMatchObject({ state: "success" });

    const opened = readSource(to, { id: String(id), [flag]: "" });
    const { path, params } = loadCall(to, opened, "");
    // Switched only now that the source is posted, so it touches the parts alone.
    server.saveSettings({ auto_auditing });
    const made: number[] = [];
    for (const { offered, take = [], added, due } of story.parts) {
      // The same request each time; only the parts saved in between make its answer shrink.
      const loaded = (await owner(path, params as Record<string, string>)).info as GoodsBill;
      const money = isOrder ? useBillMoney(to) : useBillRefund(to);
      money.load(loaded, opened.made);
      money.follow(sysCfg);
      let cart = takeLoaded(loaded.chooseList);
      // `Number` drops closing zeros, so 67.80 is written as 67.8 in the stories.
      const texts = cart.map(({ nums, total, tax_total }) => `${nums}@${Number(tax_total ?? total)}`);
      expect(texts.join(" ")).toBe(offered);

      const curModule = billFacts(to).billModuleCode!;
      // Added goods are told apart because the agreed amount does not cover them. One of three at
      // 40, agreed at 100 for all, is due at 33.33, and the added 10 counts in full: 43.33.
      // Sharing out all 50 alike would give 41.67.
      const follow = () => money.followLines(sumLines(curModule, cart).totalPrice, sumAdded(cart));
      const setNums = (line: BillLine, nums: number) => {
        lineFigures(curModule, "cart").setNums(line, nums);
        follow();
      };
      for (const [at, line] of cart.entries()) {
        const nums = Number(line.nums);
        // A 0 in `take` leaves the line for a later part, so only a missing entry may stand for
        // the whole line.
        const taken = take[at] ?? nums;
        // One tap on "-", one on "+": nothing is lost.
        for (const each of [nums - 1, nums]) setNums(line, each);
        if (typeof taken === "number") setNums(line, taken);
        else {
          // Set directly, since the total is not pieces times the rounded price: five of 24 in a
          // carton of 100 cost 20.83, while 5 times 4.17 is 20.85.
          const { pieces, price, total } = taken;
          Object.assign(line, { unit: shop.unit, nums: pieces, price, discountprice: price, total });
        }
      }
      // Only after the loop, because `take` goes by the positions in which the lines were offered.
      cart = cart.filter(({ nums }) => Number(nums));
      if (added) cart.push(lineOf(other, { nums: 1, price: added }));
      // Pieces and added goods were put into the cart without `setNums`, so the money has not
      // heard of them yet.
      follow();
      const { rows } = getTab(to, cart) as { rows: unknown[] };
      // The id of the source goes along under the name that `made.saved` gives, as it does when
      // the screen saves.
      const record = { ...(money.record() as Record<string, string>), [opened.made!.saved!]: id };
      // The deposit is used up by the first parts. With 50 paid and 48, 12 and 60 due, they take
      // 48, 2 and 0, which leaves 0, 10 and 60 to pay.
      const deposit = Math.min(prepaid, due);
      prepaid = sub(prepaid, deposit);
      const told = [record.actual, ...(isOrder ? [record.deposit, record.total_sum] : [])].map(Number);
      expect(told).toEqual(isOrder ? [due, deposit, sub(due, deposit)] : [due]);
      const saved = await shop.post(to, rows as Line[], record);
      expect(saved.reply).toMatchObject({ state: "success" });
      made.push(saved.id);
    }
    if (auto_auditing === "0") {
      // Approved only after the last part was saved. The offered amounts are the same in both
      // runs, so parts that still wait for approval must already count as taken.
      for (const part of made) expect(await shop.audit(to, part, "z")).toMatchObject({ state: "success" });
    }
    // When everything has gone, the answer is a text in place of a bill.
    expect((await owner(path, params as Record<string, string>)).info).toBe("没有可转的商品");
    // Points and discount are taken out to be compared apart; the rest, the deposit included, must
    // match the source as it is.
    const { points, discount, ...sums } = sumsOf("bill.source", id);
    const { points: given, discount: asked, ...all } = sumsOf("bill.id", id);
    const added = sumOf(story.parts.map((part) => part.added ?? 0));
    expect(sums).toEqual(all);
    // The heads of the parts also hold the added goods, which the source never had, so their price
    // is put on top of its discount.
    expect(discount).toBe(added.plus(asked!).toFixed());
    // Points are compared only where a sale is returned without other goods, since the sum over
    // the heads would include those.
    if (from === "sale" && added.eq(0)) expect(points).toBe(given);
  },
);

test("what is given back is told as it will be booked, at the company's places", () => {
  const refund = useBillRefund("reSale");
  const typed = ["1", "120.", "120.5", "120.555", "-", "-5.999", ""];
  const kept = typed.map((text) => {
    refund.typeActual(text);
    return refund.record().actual;
  });
  // Unfinished input such as "120." or "-" stays text, so that typing can go on. Surplus places
  // are cut, not rounded: 120.555 becomes 120.55.
  expect(kept).toEqual(["1", "120.", "120.5", 120.55, "-", -5.99, ""]);
});

test("points of returned goods follow what was paid for them, whatever is given back", async () => {
  const shop = trader(server.db, owner);
  const goods = shop.goods();
  const { id } = await shop.post("sale", [{ goods, nums: 10, price: 12 }], { discount: 60 });
  const refund = useBillRefund("reSale");
  refund.follow((await owner("/sys_cfg/get")).info as SysCfg);
  const opened = readSource("reSale", { id: String(id), bySale: "" });
  refund.load((await owner("/re_sale/getInfoBySale", { id, method: "edit" })).info as GoodsBill, opened.made);
  refund.typeActual(55);
  refund.followLines(108);
  // Nine of ten go back, 108 of 120. The typed 55 shrinks with them to 49.5, but the points follow
  // the 60 that were paid: 54.
  expect(refund.record()).toMatchObject({ actual: 49.5, integral_val: 54 });

  const lines = [{ goods, nums: 9, price: 12 }];
  const stored = await shop.post("reSale", lines, { ...(refund.record() as Record<string, number>), sale_id: id });
  refund.load((await owner("/re_sale/getInfo", { id: stored.id, method: "edit" })).info as GoodsBill);
  expect(refund.record()).toMatchObject({ actual: "49.5", integral_val: "54" });
  refund.followLines(96);
  // Opened again, the stored bill is its own measure: 96 of 108 makes 44 of 49.5, and 48 of 54
  // points.
  expect(refund.record()).toMatchObject({ actual: 44, integral_val: 48 });
});

test.each([
  { from: "sor", to: "sale", source: "source", use: useBillMoney },
  { from: "purchase", to: "rePurchase", source: "purchase_id", use: useBillRefund },
] as const)("a stored $to keeps what was agreed for its goods, or what was typed in its place", async (road) => {
  const { from, to, source, use } = road;
  const shop = trader(server.db, owner);
  const goods = shop.goods();
  const { id } = await shop.post(from, [{ goods, nums: 10, price: 12 }], { discount: 116, deposit: 0 });
  // Five of the ten, agreed at 116 for 120, come to 58; 50 stands for an amount typed instead.
  // Going from five to four, 60 to 48, keeps four fifths of either: 46.4 and 40.
  for (const [amount, ofFour] of [
    [58, 46.4],
    [50, 40],
  ] as const) {
    const amounts = { discount: amount, actual: amount, deposit: 0 };
    const stored = await shop.post(to, [{ goods, nums: 5, price: 12 }], { [source]: id, ...amounts });
    const path = `/${billFacts(to).serverModule}/getInfo`;
    const bill = use(to);
    bill.load((await owner(path, { id: stored.id, method: "edit" })).info as GoodsBill);
    bill.followLines(48);
    expect(Number(bill.record().actual)).toBe(ofFour);
  }
});
