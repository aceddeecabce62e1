/*
 * Checks that a bill depends on what it finally says and not on the way it was entered. The first
 * group of tests enters a complete bill, makes a mistake, puts it right and compares what is
 * stored with the same bill entered straight. The second enters the same steps in several orders,
 * also with the partner's prices out of reach until the save, and expects the result of the usual
 * order. Both save through saveBill, which deletes the bill after reading it, because stock,
 * balances and remembered prices must be the same for the next one. For that reason the tests have
 * to run one after another.
 */
import { billFacts, billKinds, goodsBillKinds, type BillKind } from "@contract/bills";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import type { Ask } from "../../../test/client";
import {
  count,
  DATE,
  enterBill,
  enterGoods,
  enterHead,
  enterPlace,
  hasPrices,
  MONEY,
  moneyField,
  openShop,
  pickPartner,
  scanCups,
  writeOff,
  type Shop,
  type Step,
} from "../../../test/enteredBills";
import * as hand from "../../../test/hand";
import { signIn } from "../../../test/headless";
import { checkBooks } from "../../../test/invariants";
import { startServer } from "../../../test/server";
import { storedBill } from "../../../test/storedBill";
import { feedback } from "../../trait/feedback";
import { setStorageSync } from "../../trait/storage";

// Vitest moves this call above the imports, so hand may be used only inside jump, which runs
// later. The other exports of the module stay real.
vi.mock("@/trait/navigation", async (original) => ({
  ...(await original<object>()),
  // The first argument is dropped, and the rest goes to hand.open, which takes the place of the
  // real navigation.
  jump: (_: unknown, ...to: Parameters<typeof hand.open>) => hand.open(...to),
}));

const payable = goodsBillKinds.filter((kind) => billFacts(kind).isPayable);
/**
 * Left out here, packdis has mistakes of its own further down, for the goods used up and the goods
 * made.
 */
const withGoods = goodsBillKinds.filter((kind) => kind !== "packdis");
const withPrices = withGoods.filter(hasPrices);

/** What a person enters wrongly on a bill that is complete, and how he puts it right. */
interface Mistake {
  /**
   * The mistake is tried once on each of these kinds.
   */
  on: readonly BillKind[];
  /**
   * Starts from a complete bill and may leave side effects, such as recalculated amounts.
   */
  wrong: Step;
  /**
   * Corrects only what a person would correct. Side effects that it does not touch have to vanish
   * by themselves, or the comparison fails.
   */
  right: Step;
}

const mistakes: Record<string, Mistake> = {
  "records and date": {
    on: ["otSale", "otPurchase", "allocation", "packdis", "gather", "payment", "store", "otGather", "otPayment"],
    wrong: (shop) => enterHead(shop, shop.wrong, "2026-02-06 10:00:00"),
    right: (shop) => enterHead(shop, shop, DATE),
  },
  "records and date, with goods scanned for the wrong partner": {
    on: payable,
    // The partner is changed first, and then the cup is taken out and scanned again, so its line
    // is born with the wrong partner. Correcting the head alone must bring that line to the right
    // partner's terms.
    async wrong(shop) {
      await enterHead(shop, shop.wrong, "2026-02-06 10:00:00");
      await hand.remove(shop.cup);
      await scanCups(shop);
    },
    right: (shop) => enterHead(shop, shop, DATE),
  },
  "the type of sale": {
    on: ["sale", "reSale", "sor"],
    wrong: () => hand.choose("销售类型", "零售"),
    right: () => hand.choose("销售类型", "批发"),
  },
  "the salesman": {
    on: ["sale", "reSale", "sor"],
    wrong: ({ wrong }) => hand.pick({ salesmanChooseRet: wrong.salesman }),
    right: ({ salesman }) => hand.pick({ salesmanChooseRet: salesman }),
  },
  "the units of a line": {
    on: withPrices,
    async wrong({ tea, cup, box, piece }) {
      await hand.edit(tea, async () => {
        // Going to the box, back to the piece and to the box again would let an error of
        // conversion add up. It ends on the box, so the correction has something to change.
        for (const unit of [box, piece, box]) await hand.choose("单位", unit);
      });
      await hand.edit(cup, () => hand.choose("单位", box));
    },
    async right({ tea, cup, piece }) {
      for (const line of [tea, cup]) await hand.edit(line, () => hand.choose("单位", piece));
    },
  },
  "the figures of a line": {
    on: withGoods,
    wrong: ({ kind, tea }) =>
      hand.edit(tea, async () => {
        // 900 for 70 pieces is 12.857…, a price that does not come out even. The correction enters
        // the quantity and the price of 3 instead, so neither the total nor a rounded price may
        // remain.
        await hand.type("数量", "70");
        if (hasPrices(kind)) await hand.type("总价", "900");
      }),
    right: ({ kind, tea }) =>
      hand.edit(tea, async () => {
        await hand.type("数量", "7");
        if (hasPrices(kind)) await hand.type("单价", "3");
      }),
  },
  "quantities that are worth less than was paid": {
    on: payable,
    // One piece of each is worth less than what has been paid. The correction restores the
    // quantities but does not enter the payment again, so the amount entered before must still be
    // there.
    async wrong({ tea, cup }) {
      for (const line of [tea, cup]) await hand.edit(line, () => hand.type("数量", "1"));
    },
    async right({ tea, cup }) {
      await hand.edit(tea, () => hand.type("数量", "7"));
      await hand.edit(cup, () => hand.type("数量", "2"));
    },
  },
  "a gift": {
    on: payable,
    // A switch is put right by turning it once more, so the wrong and the right step are the same.
    // The switches further down work likewise.
    wrong: ({ cup }) => hand.edit(cup, () => hand.turn("赠品")),
    right: ({ cup }) => hand.edit(cup, () => hand.turn("赠品")),
  },
  "a line that is scanned again": { on: withGoods, wrong: ({ cup }) => hand.remove(cup), right: scanCups },
  "the discounted amount, with a look at another field": {
    on: ["sale", "purchase", "sor"],
    // Typing in another field makes the form take leave of the amount, so the 3 has been worked
    // into the bill before it is corrected to 30.
    async wrong() {
      await hand.type("折后金额", "3");
      await hand.type("备注", "");
    },
    right: () => hand.type("折后金额", "30"),
  },
  "the rate of the discount": {
    on: ["sale", "sor"],
    wrong: () => hand.type("折扣率", "10"),
    right: () => hand.type("折扣率", "100"),
  },
  "other costs": {
    on: ["sale", "purchase", "sor", "bor"],
    // A negative cost lowers what is due, possibly below what was paid. Setting it back to 0 must
    // undo that too.
    wrong: () => hand.type("其他费用", "-27"),
    right: () => hand.type("其他费用", "0"),
  },
  "what is due back": {
    on: ["reSale", "rePurchase"],
    wrong: () => hand.type("本单应退", "3"),
    right: () => hand.type("本单应退", "30"),
  },
  "the money": {
    on: Object.keys(moneyField) as BillKind[],
    // The kinds are the keys of moneyField, so the name of the field is always found.
    wrong: ({ kind }) => hand.type(moneyField[kind]!, "1"),
    right: ({ kind }) => hand.type(moneyField[kind]!, MONEY),
  },
  "an expense": {
    on: ["sale", "purchase"],
    async wrong({ costtype, payer }) {
      await hand.press("单据支出");
      await hand.choose("类型", costtype);
      await hand.choose("账户", payer);
      await hand.type("金额", "9");
      await hand.tap("保存配置");
    },
    // Removing the expense is not enough: the panel has to be saved again, as it was when the
    // expense was added.
    async right() {
      await hand.press("单据支出");
      await hand.tap("移除");
      await hand.tap("保存配置");
    },
  },
  "a switch": {
    on: ["sale", "purchase"],
    wrong: () => hand.turn("需要发票"),
    right: () => hand.turn("需要发票"),
  },
  "stored value": {
    on: ["sale"],
    wrong: () => hand.turn("客户余额"),
    right: () => hand.turn("客户余额"),
  },
  "what it is for": {
    on: ["otSale", "otPurchase"],
    wrong: ({ kind }) => hand.choose("单据类型", kind === "otSale" ? "盘亏单" : "盘盈单"),
    right: ({ kind }) => hand.choose("单据类型", billKinds[kind].title),
  },
  "bills that are picked by hand": {
    on: ["gather", "payment"],
    async wrong({ kind }) {
      await hand.tap("手动核销");
      await hand.tap("选择核销单据");
      await hand.tap(kind === "gather" ? "销售单" : "进货单");
      await hand.tap("确定");
    },
    // Going back to automatic asks for consent. The bills picked by hand must then have no effect
    // on what is stored.
    async right() {
      await hand.tap("自动核销");
      await hand.agree();
    },
  },
  "whose bills are written off": { on: ["writeoff"], wrong: ({ wrong }) => writeOff(wrong), right: writeOff },
  "which bills are written off": {
    on: ["writeoff"],
    async wrong() {
      await hand.press("业务类型");
      await hand.agree();
      await hand.chooseFromSheet("预付抵扣应付");
    },
    // Choosing the type again does not bring back the bills, so they are written off anew.
    async right(shop) {
      await hand.choose("业务类型", "预收抵扣应收");
      await writeOff(shop);
    },
  },
  "what was counted": { on: ["roomCheck"], wrong: (shop) => count(shop, "70"), right: (shop) => count(shop, "7") },
  "goods that are used up, and their cost": {
    on: ["packdis"],
    // The cost is fetched for 70 and not fetched again after the correction to 7. A cost that
    // belongs to the wrong quantity must therefore not be stored. The next mistake does the same
    // with the goods that are made.
    async wrong({ tea }) {
      await hand.edit(tea, () => hand.type("数量", "70"));
      await hand.tap("一键获取成本");
    },
    right: ({ tea }) => hand.edit(tea, () => hand.type("数量", "7")),
  },
  "goods that are made, and their cost": {
    on: ["packdis"],
    async wrong({ cup }) {
      await hand.edit(cup, () => hand.type("数量", "20"));
      await hand.tap("一键获取成本");
    },
    right: ({ cup }) => hand.edit(cup, () => hand.type("数量", "2")),
  },
};

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
  server.saveSettings({ open_price_mem: "1" });
  server.saveCompany({ isCanCz: "1" });
  // New bills begin with the only salesman.
  server.db.run("UPDATE salesman SET is_stop = 1");
  server.db.insert("salesman", { name: "自己" });
  await signIn(server);
  // Fetched after the settings are saved, so that the phone works with the same ones as the
  // server.
  setStorageSync("sysCfg", (await owner("/sys_cfg/get")).info);
  // New sales begin with the customer's balance in use, so the first turn of that switch takes it
  // off and the second puts it back.
  setStorageSync("autoBalance", "1");
});
afterEach(hand.leave);
afterAll(async () => {
  await checkBooks(server.db, owner);
  await server.close();
});

/** What the server keeps of a bill, which is then deleted: the next one finds everything as this one did. */
async function saveBill(kind: BillKind) {
  await hand.save();
  // The highest id of the kind is the bill just saved, as long as no other test saves at the same
  // time.
  const { id } = server.db.get<{ id: number }>("SELECT max(id) AS id FROM bill WHERE kind = ?", kind)!;
  const stored = storedBill(server.db, kind, id);
  const deleted = await owner(`/${billKinds[kind].serverModule}/del`, { idStr: id });
  // If the deletion failed, the bill would still weigh on stock and balances and the next
  // comparison would mislead, so the test stops here.
  expect(deleted).toMatchObject({ state: "success" });
  return stored;
}

async function enterStraight(kind: BillKind) {
  const shop = await openShop(server.db, owner, kind);
  await enterBill(shop);
  return { shop, stored: await saveBill(kind) };
}
/**
 * Holds the promise for each kind, so the straight bill is entered once and its shop serves the
 * later mistakes on that kind. If entering it fails, those tests fail with the same error.
 */
const straight = new Map<BillKind, ReturnType<typeof enterStraight>>();

/**
 * One pair for each kind of each mistake: "a switch" gives sale and purchase, two tests.
 */
const cases = Object.entries(mistakes).flatMap(([what, { on }]) => on.map((kind) => [kind, what] as const));

test.each(cases)("%s: %s, put right, leaves no trace", async (kind, what) => {
  if (!straight.has(kind)) straight.set(kind, enterStraight(kind));
  const { shop, stored } = await straight.get(kind)!;
  const { wrong, right } = mistakes[what]!;
  await enterBill(shop);
  await wrong(shop);
  await right(shop);
  expect(await saveBill(kind)).toEqual(stored);
});

/**
 * Returns have their total in another field; the other kinds fall back to the discounted amount.
 */
const enteredTotal: Partial<Record<BillKind, string>> = { reSale: "本单应退", rePurchase: "本单应退" };

const entries = {
  partner: (shop) => pickPartner(shop, shop),
  wrongPartner: (shop) => pickPartner(shop, shop.wrong),
  goods: enterGoods,
  chosen: ({ cup }) => hand.chooseGoods(cup, () => hand.type("数量", "2")),
  /** What they cost by the list. */
  price: ({ cup }) => hand.edit(cup, () => hand.type("单价", "5")),
  lineDiscount: ({ cup }) => hand.edit(cup, () => hand.type("折扣率", "90")),
  free: ({ cup }) => hand.edit(cup, () => hand.type("折扣率", "0")),
  total: ({ kind }) => hand.type(enteredTotal[kind] ?? "折后金额", "27"),
  rate: () => hand.type("折扣率", "90"),
  money: ({ kind }) => hand.type(moneyField[kind]!, MONEY),
  // A sale receives money and a purchase pays it, so the buttons are worded differently. The same
  // goes for the next entry.
  all: ({ kind }) => hand.tap(kind === "sale" ? "全收" : "全付"),
  nothing: ({ kind }) => hand.tap(kind === "sale" ? "未收" : "未付"),
} satisfies Record<string, Step>;
/**
 * Because the table is checked with satisfies, its keys stay known, and a misspelt step in an
 * order does not compile.
 */
type Entry = keyof typeof entries;

interface Orders {
  on: readonly BillKind[];
  /** The partner first. */
  usual: Entry[];
  /** All of these come to the same. */
  others: Entry[][];
  /** What is due counts as paid by itself. */
  isAutoComplete?: true;
}

/**
 * The usual order gives the result that the others must match. Passing through wrongPartner shows
 * that nothing of another partner's prices stays behind. Where only the usual order has the step
 * "price", it types the list price of 5, which a line keeps by itself if it was touched before the
 * partner was picked.
 */
const orders: Record<string, Orders> = {
  "goods from the list": {
    on: payable,
    usual: ["partner", "chosen"],
    others: [
      ["chosen", "partner"],
      ["chosen", "wrongPartner", "partner"],
    ],
  },
  "an agreed total": {
    on: ["sale", "reSale", "sor", "purchase", "rePurchase"],
    usual: ["partner", "goods", "total", "money"],
    others: [
      ["goods", "partner", "total", "money"],
      ["goods", "total", "partner", "money"],
      ["goods", "total", "money", "partner"],
      ["goods", "total", "money", "wrongPartner", "partner"],
    ],
  },
  "a rate for the whole bill": {
    on: ["sale", "sor"],
    usual: ["partner", "goods", "rate", "money"],
    others: [
      ["goods", "rate", "partner", "money"],
      ["goods", "rate", "money", "wrongPartner", "partner"],
    ],
  },
  "a payment alone": {
    on: payable,
    usual: ["partner", "goods", "money"],
    others: [
      ["goods", "money", "partner"],
      ["goods", "money", "wrongPartner", "partner"],
    ],
  },
  "a payment, where all counts as paid by itself": {
    on: ["sale", "reSale", "purchase", "rePurchase"],
    usual: ["partner", "goods", "money"],
    others: [["goods", "money", "partner"]],
    isAutoComplete: true,
  },
  "no payment, where all counts as paid by itself": {
    on: ["sale", "purchase"],
    usual: ["partner", "goods", "nothing"],
    others: [["goods", "nothing", "partner"]],
    isAutoComplete: true,
  },
  "all of it": {
    on: ["sale", "purchase"],
    usual: ["partner", "goods", "all"],
    others: [
      ["goods", "all", "partner"],
      ["goods", "all", "wrongPartner", "partner"],
    ],
  },
  // Meant so: a line on which something was typed keeps the price that was seen then, here that of the list.
  "a price that stood there already": {
    on: payable,
    usual: ["partner", "goods", "price"],
    others: [["goods", "price", "partner"]],
  },
  "a discount on a line": {
    on: ["sale", "sor"],
    usual: ["partner", "goods", "price", "lineDiscount"],
    others: [["goods", "lineDiscount", "partner"]],
  },
  "a line that is free": {
    on: ["sale", "sor"],
    usual: ["partner", "goods", "price", "free"],
    others: [["goods", "free", "partner"]],
  },
};

/**
 * The place and the date are entered before the steps, because their order is not what is tested.
 * The steps run strictly one after another.
 */
async function enter(kind: BillKind, shop: Shop, steps: readonly Entry[]) {
  await hand.begin(kind);
  await enterPlace(shop, shop, DATE);
  for (const step of steps) await entries[step](shop);
}

/** The prices of the partner cannot be had before the bill is saved. */
async function enterWithoutPrices(kind: BillKind, shop: Shop, steps: readonly Entry[]) {
  // The real fetch is kept before it is replaced, or the calls that are let through would end up
  // in the replacement again.
  const { fetch } = globalThis;
  const away = vi.spyOn(globalThis, "fetch").mockImplementation((to, options) => {
    const isLost = String(to).includes("getLinePrices");
    // Rejects as fetch does when the network fails, and only for the prices; the other requests
    // still reach the server.
    return isLost ? Promise.reject(new TypeError("no route")) : fetch(to, options);
  });
  await enter(kind, shop, steps);
  // The connection is back before the save, which can now get the prices. This first attempt must
  // end in the notice that they have changed, and storing the bill is left to the saveBill of the
  // caller.
  away.mockRestore();
  await hand.trySave();
  expect(feedback.toast?.title).toContain("商品价格已更新，请核对金额");
}

/**
 * Sales and purchases are switched together, and the phone is given the new configuration before a
 * bill is begun.
 */
async function settleByItself(on: boolean) {
  const value = on ? "1" : "0";
  server.saveSettings({ open_price_mem: "1", auto_complete_sale: value, auto_complete_purchase: value });
  setStorageSync("sysCfg", (await owner("/sys_cfg/get")).info);
}

const orderCases = Object.entries(orders).flatMap(([what, { on }]) => on.map((kind) => [kind, what] as const));

test.each(orderCases)("%s: %s comes to the same in any order", async (kind, what) => {
  const { usual, others, isAutoComplete = false } = orders[what]!;
  await settleByItself(isAutoComplete);
  // One shop serves every order of the case. That works because saveBill deletes each bill before
  // the next is entered.
  const shop = await openShop(server.db, owner, kind);
  await enter(kind, shop, usual);
  const stored = await saveBill(kind);
  // Each order is entered with the prices at hand and, unless a price is typed, once more without
  // them. The agreed total has four other orders, so it comes to 1 + 4 × 2 = 9 saved bills for
  // each kind.
  for (const steps of others) {
    await enter(kind, shop, steps);
    expect(await saveBill(kind), steps.join()).toEqual(stored);
    if (usual.includes("price")) continue; // typed on every line: none is asked for
    await enterWithoutPrices(kind, shop, steps);
    expect(await saveBill(kind), `${steps.join()}, whose prices come with the save`).toEqual(stored);
  }
  await settleByItself(false);
});
