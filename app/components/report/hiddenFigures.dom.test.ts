/*
 * Checks on the drawn report screens that a column is left out exactly where the server withholds
 * its figures. One set of bills is posted first. Each screen is then read as the owner, as a hired
 * user, and as that user with a client that takes him for the owner. The readings share the
 * client's storage and the document, so their order matters.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import type { Address } from "@/config/pages";
import { stack } from "@/platform/screens";
import { getDateTime } from "@/trait/dateTime";
import { setStorageSync } from "@/trait/storage";
import { trader } from "../../../test/bills";
import { drawScreen } from "../../../test/drawnBill";
import { signIn } from "../../../test/headless";
import { startServer } from "../../../test/server";

let server: Awaited<ReturnType<typeof startServer>>;
/**
 * What the server tells once both taxes are turned on. `compare` puts it into the client's
 * storage, with changes where a case needs them.
 */
let settings: object;
/** What the links of the screens name. */
const traded = { goodsId: "", sale: "", purchase: "" };

beforeAll(async () => {
  server = await startServer();
  server.saveSettings({ tax_open: "1", purchase_tax_open: "1" });
  const owner = await server.login();
  settings = (await owner("/sys_cfg/get")).info as object;

  // With the bills below alone, all users see the same rows, and a figure reads 0.00 only where it is hidden.
  expect(await owner("/sys_cfg/reInit")).toMatchObject({ state: "success" });
  const shop = trader(server.db, owner);
  // Expects success for each bill and names its kind, so a refused bill fails here and not later
  // as a missing row.
  const post: typeof shop.post = async (...bill) => {
    const posted = await shop.post(...bill);
    expect(posted.reply, bill[0]).toMatchObject({ state: "success" });
    return posted;
  };
  const goods = shop.goods();
  const time = `${getDateTime("nyr")} 00:00:00`;
  // Takes an expense type of the given side, 2 for the purchase and 1 for the sale, and charges 3
  // to the shop's account. The bill gets the list as JSON text.
  const expenseOf = (side: number) => {
    const type = server.db.get<{ id: number }>("SELECT id FROM costtype WHERE type = ?", side)!.id;
    return JSON.stringify([{ type, account: shop.account, money: 3 }]);
  };
  // 10 at 5 make 50; with 10% tax, 5, that is 55. Below, 4 at 20 make 80, and with 8 of tax 88.
  const bought = { goods, nums: 10, price: 5, tax_rate: 10, tax: 5, tax_total: 55 };
  const sold = { goods, nums: 4, price: 20, tax_rate: 10, tax: 8, tax_total: 88 };
  // Goods are bought before they are sold: 10 less 1 sent back, 4 sold and 1 sold leaves 4, before
  // one returns.
  const purchase = await post("purchase", [bought], { time, other_cost: expenseOf(2), cost: 2 });
  await post("rePurchase", [{ ...bought, nums: 1 }], { time });
  const sale = await post("sale", [sold], { time, other_cost: expenseOf(1), cost: 2, discount: 70, money: 20 });
  await post("sale", [{ ...sold, nums: 1 }], { time, priceType: 2 });
  await post("reSale", [{ ...sold, nums: 1 }], { time });
  await post("sor", [sold], { time });
  await post("bor", [bought], { time });
  Object.assign(traded, { goodsId: String(goods), sale: sale.fields.number, purchase: purchase.fields.number });
});
afterAll(() => server?.close());

/** The figures under each caption, from all rows. */
async function figuresOn(address: Address, query: Record<string, string>) {
  await drawScreen(address, query);
  const appears = (selector: string) =>
    vi.waitFor(() => expect(document.querySelector(selector)).not.toBeNull(), { timeout: 30_000 });
  await appears(".report-cells");
  // Some rows open a sheet with further figures.
  if (address === "/pagesAnalysis/profit/cusLists") {
    document.querySelector<HTMLElement>(".report-row")!.click();
    await appears(".cus-detail .report-cells");
  }
  // One caption can occur in many rows. Their figures are joined into one string, such as " 9.00
  // 4.00", so a difference in a single row makes the whole caption differ.
  const figures = new Map<string, string>();
  for (const cell of document.querySelectorAll(".report-cells > div")) {
    const caption = cell.querySelector("dt")!.textContent;
    figures.set(caption, `${figures.get(caption) ?? ""} ${cell.querySelector("dd")!.textContent}`);
  }
  // The selectors search the whole document, so this screen has to go before the next one is read.
  await stack.back();
  return figures;
}

/**
 * The queries are functions because the table of tests is built before `beforeAll` has filled
 * `traded`.
 */
const screens: [address: Address, query?: () => Record<string, string>][] = [
  ["/pagesAnalysis/commission/countFormList"],
  ["/pagesAnalysis/profit/goodsLists"],
  ["/pagesAnalysis/profit/goodsDetail", () => ({ goodsId: traded.goodsId })],
  ["/pagesAnalysis/profit/billLists"],
  ["/pagesAnalysis/profit/billDetail", () => ({ number: traded.sale, type: "4" })],
  ["/pagesAnalysis/profit/cusLists"],
  ["/pagesAnalysis/purchaseAnalyse/goodsLists"],
  ["/pagesAnalysis/purchaseAnalyse/goodsDetail", () => ({ goodsId: traded.goodsId })],
  ["/pagesAnalysis/purchaseAnalyse/billLists"],
  ["/pagesAnalysis/purchaseAnalyse/billDetail", () => ({ number: traded.purchase, type: "1" })],
  ["/pagesSale/sale/infoLists"],
  ["/pagesOther/sor/infoLists"],
  ["/pagesRoom/purchase/infoLists"],
  ["/pagesOther/bor/infoLists"],
];

async function compare(address: Address, asked: Record<string, string> = {}, company = {}) {
  // `company` changes the settings in the client's storage only; the server keeps its own.
  setStorageSync("sysCfg", { ...settings, ...company });
  await signIn(server);
  const all = await figuresOn(address, asked);

  for (const hiding of ["purchase_price", "sale_price"] as const) {
    // The report codes are the same in both rounds; only the price code differs.
    const codes = ["data_form", "sale_form", "sor_form", "purchase_form", "bor_form", hiding] as const;
    const { user } = await server.hire(codes);
    await signIn(server, user);
    // The client is given the same codes that the user was hired with, so both sides judge by one
    // list.
    const rootList = codes.map((name) => ({ name }));
    setStorageSync("rootList", rootList);
    const seen = await figuresOn(address, asked);
    // A phone that takes him for the owner shows each column, with what the server answers him.
    setStorageSync("userType", 1);
    const answered = await figuresOn(address, asked);
    // A caption counts as told if its figures match the owner's in every row. One that reads "
    // 15.00" for the owner and " 0.00" here drops out.
    const told = [...all.keys()].filter((caption) => answered.get(caption) === all.get(caption));
    // Compares the order too: a column too many, one missing or one moved fails, and `hiding` says
    // in which round.
    expect([...seen.keys()], hiding).toEqual(told);
  }
}
test.each(screens)("%s leaves out just the columns that the server hides", (address, query) =>
  compare(address, query?.()),
);
test("so does the report of a company without taxes, which has columns of its own", () =>
  compare("/pagesAnalysis/profit/billLists", {}, { tax_open: "0" }));
