/*
 * Runs one scenario on both the purchase and the sale line list of the phone app, watching the
 * screen and the last request sent to the server: search by keyword, filter by goods number, clear
 * the filters, then tap a line to reach its bill.
 */
import { expect, test } from "vitest";
import { address, open, sent, tap, top, usePhone } from "./phone";

usePhone({ user: "demo" });

const box = () => top().locator("input[type=search]");

test.each([
  ["/pagesRoom/purchase/infoLists", "/purchase/infoLists", "/pagesRoom/purchase/purchase", "供应商"],
  ["/pagesSale/sale/infoLists", "/sale/infoLists", "/pagesSale/sale/sale", "客户"],
])("%s leads to the bill of a line, and 确定 looks for the filters alone", async (screen, path, bill, partner) => {
  await open(screen);
  const row = top().locator(".report-row").first();
  await expect.poll(() => row.innerText()).toContain(`${partner}：`); // its screen is still coming in
  await box().fill("纸");
  await box().press("Enter");
  await expect.poll(() => sent(path).at(-1)).toMatchObject({ keyword: "纸", page: "1" });
  await tap("筛选");
  await top().getByPlaceholder("请输入商品编号").fill("0");
  await tap("确定");
  // 确定 drops the 纸 that was searched before, so keyword is empty while number carries the 0 as
  // typed.
  await expect.poll(() => sent(path).at(-1)).toMatchObject({ keyword: "", number: "0", zp: "0" });
  await tap("筛选");
  await tap("清空条件");
  await expect.poll(() => sent(path).at(-1)).toMatchObject({ keyword: "", number: "" });
  await row.tap();
  await expect.poll(address).toBe(bill);
  await top().getByText("已审核").first().waitFor();
});
