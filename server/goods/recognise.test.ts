import { afterAll, beforeAll, expect, test } from "vitest";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";

interface Row {
  flag: string;
  name: string;
  nums: string;
  unitName: string;
  goodsId: number;
  goodsName: string;
  goodsInfo: { unitName: string; sell: string; retail: string; number: string; attr_name: string; attr_nod: string };
}

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
afterAll(() => server?.close());

const read = async (keywords: string, ask = owner, more = {}) =>
  (await ask("/goods/ai", { getType: "choose", chooseType: 4, saleType: "xs", keywords, ...more })).info as {
    list: Row[];
    left: string[];
  };
const count = () => server.db.get<{ count: number }>("SELECT count(*) AS count FROM goods")!.count;

const brief = ({ flag, nums, unitName, goodsName, goodsInfo }: Row) =>
  [flag, goodsName, goodsInfo.attr_name, nums + unitName, goodsInfo.sell].join(" ").replaceAll(/ +/g, " ");

test("goods are found in the unit, the item and the price that the text means", async () => {
  const { list, left } = await read(`老板早上好，麻烦发货
1. 云柔原木抽纸 两箱
2、云柔抽纸3提
3) 蓝色棉语纯棉毛巾 ５条
棉语纯棉毛巾粉色2箱
云柔原木抽纸 x 4
下午三点前送到`);
  const mine = list.map(brief);
  expect(mine).toMatchInlineSnapshot(`
    [
      "ok 云柔原木抽纸 2箱 131.2",
      "like 云柔原木抽纸 3提 32.8",
      "ok 棉语纯棉毛巾 蓝色 5条 11.5",
      "like 棉语纯棉毛巾 粉色 2条 11.5",
      "ok 云柔原木抽纸 4提 32.8",
    ]
  `);
  expect(left).toEqual(["老板早上好", "麻烦发货", "下午三点前送到"]);
});

test("what is not there is made once, by who may, and while the company wants it", async () => {
  const before = count();
  const first = await read("月球牌胶水3瓶\n月球牌胶水2瓶");
  expect(first.list.map(({ flag }) => flag)).toEqual(["new", "ok"]);
  expect(first.list[0]!.goodsInfo.number).toBe("");
  expect((await read("月球牌胶水5瓶")).list[0]).toMatchObject({ flag: "ok", goodsId: first.list[0]!.goodsId });
  expect(count()).toBe(before + 1);

  const { call: seller } = await server.hire(["sale_add"]);
  expect(await read("火星牌胶水3瓶", seller)).toEqual({ list: [], left: ["火星牌胶水"] });
  await owner("/sys_cfg/save", { open_new_goods_bill: "0" });
  expect((await read("火星牌胶水3瓶")).left).toEqual(["火星牌胶水"]);
  await owner("/sys_cfg/save", { open_new_goods_bill: "1" });
  await owner("/goods/changeState", { id: first.list[0]!.goodsId, state: 1 });
  expect((await read("月球牌胶水5瓶")).left).toEqual(["月球牌胶水"]);
  expect(count()).toBe(before + 1);
});

test("who may only add completes goods that nothing names yet, and no other", async () => {
  const { call } = await server.hire(["basics_add"]);
  const { goodsId } = (await read("土星牌胶水3瓶", call)).list[0]!;
  const edit = (id: number, val: string) => call("/goods/editPrice", { id, field: "number", val });
  expect(await edit(goodsId, "T-1")).toMatchObject({ state: "success" });
  expect(await edit(goodsId, "暂无")).toMatchObject({ state: "success" });
  expect(server.db.get("SELECT number FROM goods WHERE id = ?", goodsId)).toEqual({ number: "" });
  expect(await edit(1, "T-2")).toMatchObject({ info: "抱歉您没有此权限" });
});

test("a row can stand for any item of whatever is alike", async () => {
  const asked = { isChange: 1, keywords: "纯棉毛巾", unit: "条", chooseType: 4, limit: 30, page: 1 };
  const { info, count: all } = await owner("/goods/ai", asked);
  const rows = info as { name: string; attr_name: string }[];
  expect(
    rows
      .slice(0, 4)
      .map(({ attr_name }) => attr_name)
      .toSorted(),
  ).toEqual(["灰色", "白色", "粉色", "蓝色"]);
  expect(all).toBeGreaterThanOrEqual(rows.length);
});
