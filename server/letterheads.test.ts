/*
 * Checks which name, address and phone appear on receipts, papers and pictures when shop, settings
 * and letterheads say different things. One helper posts the bills and hands back functions that
 * fetch every output afresh, so that a test can change words first and look afterwards. Outputs
 * are compared as plain text: a word is either somewhere in them or it is not.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { trader } from "../test/bills";
import { sign, type Ask } from "../test/client";
import { PASSWORD, startServer } from "../test/server";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
// Each test renames the company or its shop, so each starts with a server of its own.
beforeEach(async () => {
  server = await startServer();
  owner = await server.login();
});
afterEach(() => server?.close());

/**
 * The query encodes this once more, so the server receives the base64 still percent-encoded.
 */
const encoded = (filter: object) => encodeURIComponent(Buffer.from(JSON.stringify(filter)).toString("base64"));

/** Everything on which the company names itself, as its owner gets it. */
async function madeOut() {
  // One bill of each kind is enough, since only the words at its head matter here.
  const shop = trader(server.db, owner);
  const lines = [{ goods: shop.goods(), nums: 1, price: 8 }];
  const ids = {
    purchase: (await shop.post("purchase", lines)).id,
    sale: (await shop.post("sale", lines)).id,
    reSale: (await shop.post("reSale", lines)).id,
  };
  const { token } = (await owner("/login/does", { username: "demo", password: PASSWORD })).info as { token: string };
  // Files are fetched by signed links that carry a token, not through the logged-in call.
  const file = async (path: string, fields: Record<string, string | number>) => {
    const query = new URLSearchParams(sign(server.keys, { token, isImg: 1, ...fields }));
    return (await fetch(`${server.address}/api${path}?${query}`)).text();
  };
  const paper = (fields: Record<string, string | number>) => file("/prints_new/downPdf", fields);
  const receipt = async (part: string, id: number) => JSON.stringify((await owner(`/${part}/getData`, { id })).info);
  const period = { customer: shop.customer, start_time: "2026-03-01 00:00", end_time: "2026-03-31 23:59" };

  // Grouped by where words may be overridden: receipts have theirs, papers take the settings, and
  // pictures have a letterhead for each shop. Nothing is fetched until a group is called.
  return {
    receipts: async () => ({
      sale: await receipt("prints", ids.sale),
      return: await receipt("prints_re_sale", ids.reSale),
      purchase: await receipt("prints_purchase", ids.purchase),
      settings: JSON.stringify((await owner("/sys_cfg/get")).info),
    }),
    papers: async () => ({
      template: await paper({ id: ids.sale, type: "sale" }),
      contract: await paper({ id: ids.sale, type: "sale", isHt: 1, tplId: 9000003 }),
      statement: await paper({ id: 1, type: "dz", dzParams: encoded(period) }),
      ledger: await paper({ id: 1, type: "dzNew", dzParams: encoded(period) }),
      remote: await file("/socket_io/printsRemote", {
        id: ids.sale,
        type: "sale",
        str: ((await owner("/socket_io/getPrintsRemoteStr")).info as { str: string }).str,
      }),
    }),
    pictures: async () => ({
      picture: await file("/sale/getPdf", { id: ids.sale }),
      editor: JSON.stringify((await owner("/merchant/getRiseInfo")).info),
    }),
  };
}

type Shown = Record<string, string>;
/**
 * Gives the names of the outputs that lack the word. An empty list means that all bear it, and a
 * failing test shows which do not.
 */
const silentOn = (word: string, shown: Shown) => Object.keys(shown).filter((name) => !shown[name]!.includes(word));

/**
 * The shop is read and posted back whole, so that fields outside the change keep their values.
 */
async function changeShop(change: Record<string, string>) {
  const { info } = await owner("/merchant/getInfo", { id: 1 });
  expect(await owner("/merchant/save", { ...(info as Shown), ...change })).toMatchObject({ state: "success" });
}

test("a shop that is renamed once bears its new name everywhere, also after screens posted the old one", async () => {
  const { receipts, papers, pictures } = await madeOut();
  const { merchantInfo } = (await owner("/sys_cfg/get")).info as { merchantInfo: Shown };
  // Posts back just what was shown, as a screen does on saving. Words equal to the inherited ones
  // must not be kept as words of their own, or the renaming below would not reach the receipts.
  for (const [field, val] of Object.entries(merchantInfo)) await owner("/prints/updateMerchant", { field, val });
  const letterhead = (await owner("/merchant/getRiseInfo")).info as Shown;
  // Only data is new here, so name and address must go on following the shop.
  await owner("/merchant/saveRise", { ...letterhead, data: "周日休息" });

  await changeShop({ name: "新风小店", add: "滨江路20号", tel: "8888888" });
  const shown: Shown = { ...(await receipts()), ...(await papers()), ...(await pictures()) };
  expect(silentOn("新风小店", shown)).toEqual([]);
  expect(silentOn("滨江路20号", shown)).toEqual([]);
  // Pictures are left out because their letterhead has no phone.
  expect(silentOn("8888888", { ...(await receipts()), ...(await papers()) })).toEqual([]);
  expect(Object.keys(shown).filter((name) => shown[name]!.includes("恒兴日用百货"))).toEqual([]);
  expect(shown.picture).toContain("周日休息");
});

test("what was typed for receipts, papers or pictures alone stays there until it is emptied", async () => {
  const { receipts, papers, pictures } = await madeOut();
  // Three different names, one for each group, show that none of them leaks into another.
  await owner("/prints/updateMerchant", { field: "name", val: "小票店" });
  await owner("/sys_cfg/save", { company_name: "纸上公司" });
  // An address emptied on a picture is a choice and stays empty. Only null lets the shop's address
  // through, which is why it is missing from the picture further down.
  await owner("/merchant/saveRise", { name: "图上店", add: "", data: "" });
  await changeShop({ name: "新风小店", add: "滨江路20号" });
  expect(silentOn("小票店", await receipts())).toEqual([]);
  // Only the name was typed for receipts, so their address still comes from the shop.
  expect(silentOn("滨江路20号", await receipts())).toEqual([]);
  expect(silentOn("纸上公司", await papers())).toEqual([]);
  expect(silentOn("图上店", await pictures())).toEqual([]);
  expect((await pictures()).picture).not.toContain("滨江路20号");

  // For receipts and settings, unlike for pictures, empty means falling back to the next source.
  // Pictures are not checked again, as their own name was not taken away.
  await owner("/prints/updateMerchant", { field: "name", val: "" });
  await owner("/sys_cfg/save", { company_name: "" });
  expect(silentOn("新风小店", { ...(await receipts()), ...(await papers()) })).toEqual([]);
});

test("receipts follow the shop of who prints them; who has none speaks for the company", async () => {
  const printed = async (ask: Ask) => ((await ask("/sys_cfg/get")).info as { merchantInfo: Shown }).merchantInfo;
  await owner("/sys_cfg/save", { company_tel: "400-1" });
  // The branch has nothing but a name, which makes every other word show where it is taken from.
  const branch = server.db.insert("merchant", { name: "城东店" });
  const seller = await server.hire([]);
  const driver = await server.hire([]);
  server.db.update("user", seller.id, { merchant: branch });
  // The phone comes from the settings. The address stays empty because a branch does not borrow
  // that of the first shop.
  expect(await printed(seller.call)).toEqual({ name: "城东店", tel: "400-1", add: "" });
  // Without a shop the settings come first, and what they leave open is filled from the first
  // shop.
  expect(await printed(driver.call)).toMatchObject({ name: "恒兴日用百货", tel: "400-1" });
  await owner("/sys_cfg/save", { company_name: "总公司" });
  expect(await printed(driver.call)).toMatchObject({ name: "总公司" });
  // A name in the settings outranks the first shop, but not the seller's own.
  expect(await printed(seller.call)).toMatchObject({ name: "城东店" });
});
