import { expect, test } from "vitest";
import { billKinds } from "../contract/bills";
import { field, pick } from "./billWords";
import { ask, open, quiet, shop, top, usePhone } from "./phone";

usePhone({ user: "demo" });

test.each([
  ["sale", "客户", "customer"],
  ["reSale", "客户", "customer"],
  ["sor", "客户", "customer"],
  ["purchase", "供应商", "supplier"],
  ["rePurchase", "供应商", "supplier"],
  ["bor", "供应商", "supplier"],
  ["allocation", "入库仓库", "warehouse"],
  ["roomCheck", "盘点仓库", "warehouse"],
] as const)("with all fields of %s hidden, %s can be chosen, and 字段配置 be opened", async (kind, caption, table) => {
  shop.db.run("UPDATE warehouse SET is_def = 0");
  const { list } = (await ask("/fields_m/getCfg", { module: kind })).info as { list: { field: string }[] };
  for (const { field: name } of list) {
    shop.db.run("INSERT OR REPLACE INTO field_setting (module, field, show) VALUES (?, ?, 0)", kind, name);
  }
  const { name } = shop.db.get<{ name: string }>(`SELECT name FROM ${table} WHERE is_stop = 0 ORDER BY id DESC`)!;
  await open(`/${billKinds[kind].pkg}/${kind}/${kind}`);
  await quiet();
  expect(await top().getByText("单据日期").count()).toBe(0);
  await pick(caption, name);
  await expect.poll(() => field(caption).inputValue()).toBe(name);
  await top().getByText("字段配置").waitFor();
});
