/*
 * Checks that a bill whose line totals are finer than the company's present price places still
 * owes the same after it is opened, saved again and returned. Each case posts a bill, writes the
 * old amounts straight into the database, and then reads it through the server with two places
 * set. The tests share one server and one login, so the setting is put back after each of them.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  owner = await server.login();
});
afterEach(async () => {
  await checkBooks(server.db, owner);
  server.saveSettings({ price_decimal_digits: "2" });
});
afterAll(() => server?.close());

const roads = [
  { kind: "sale", path: "/sale/getInfo", back: "/re_sale/getInfoBySale" },
  { kind: "purchase", path: "/purchase/getInfo", back: "/re_purchase/getInfoByPurchase" },
] as const;
const fine = { nums: 1.23, price: 9.99, total: 12.2877 };

/** Bills from before, as they lie in the books. */
const bills = [
  { what: "whose lines held more than a cent", places: "2", lines: [fine, fine, fine, fine], owed: "49.15" },
  { what: "made with three places", places: "3", lines: [{ nums: 1, price: 10.005, total: 10.005 }], owed: "10.005" },
];

test.each(bills.flatMap((bill) => roads.map((road) => ({ ...bill, ...road }))))(
  "a $kind $what keeps what is owed for it, opened, saved again and returned",
  async ({ places, lines, owed, kind, path, back }) => {
    server.saveSettings({ price_decimal_digits: places });
    const shop = trader(server.db, owner);
    const posted = lines.map((line) => ({ goods: shop.goods(), ...line }));
    const { id } = await shop.post(kind, posted, { discount: owed });
    for (const { goods, total } of posted) {
      // Raw SQL has to write the stored units itself, 12.2877 as 122877, whereas `update` below is
      // given the decimal text.
      server.db.run("UPDATE bill_line SET total = ? WHERE goods = ?", total * 10_000, goods);
    }
    server.db.update("bill", id, { total: owed });
    server.saveSettings({ price_decimal_digits: "2" });

    // Each line is cut to cents, not rounded: 12.2877 shows as 12.28, and four of them make 49.12
    // although 49.15 is owed.
    const seen = lines.map(({ total }) => (Math.floor(total * 100) / 100).toString());
    const sum = { "49.15": "49.12", "10.005": "10" }[owed];
    const loaded = () => owner(path, { id, method: "edit" });
    for (const again of [false, true]) {
      if (again) expect(await shop.saveAgain(kind, id)).toMatchObject({ state: "success" });
      expect((await loaded()).info).toMatchObject({
        class: { total: sum, discount: owed, actual: owed },
        chooseList: seen.map((total) => ({ total })),
        totalPrice: sum,
      });
      expect(server.db.get("SELECT debt FROM bill WHERE id = ?", id)).toEqual({ debt: owed });
      const { info } = await owner(back, { id, method: "edit" });
      // The return cuts as well: 10.005 becomes "10.00" and then "10", while 49.15 stays whole.
      expect(info).toMatchObject({ class: { actual: Number(owed).toFixed(3).slice(0, 5).replace(/\.00$/, "") } });
    }
  },
);
