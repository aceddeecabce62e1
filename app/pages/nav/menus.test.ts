/*
 * Checks the menus as a user would see them, by rendering each section to one line of text. Rights
 * and user type are put into storage first, then a menu is built and passed through seenMenu, so
 * the tests cover the rows and their gates together. The order of rows and sections is part of
 * what is compared.
 */
import { allBillKinds } from "@contract/bills";
import { beforeEach, expect, test } from "vitest";
import { seenMenu, type MenuSection } from "@/components/menu/menu";
import { billScreen } from "@/config/billScreens";
import { isAddress } from "@/config/pages";
import { removeStorageSync, setStorageSync } from "@/trait";
import { analysisMenu, baseMenu, financeMenu, myMenu, roomMenu, saleMenu } from "./menus";

// Each test starts as a user of type 2 without a stored list of rights; the owner's test then sets
// type 1 itself.
beforeEach(() => {
  removeStorageSync("rootList");
  setStorageSync("userType", 2);
});

const holds = (codes: string) =>
  setStorageSync(
    "rootList",
    codes.split(" ").map((name) => ({ name })),
  );

/** "销售+" can be opened and added to, "(销售)" has no caption, "(销售)+" only adds. */
const seen = (sections: MenuSection[]) =>
  seenMenu(sections).map(({ title, rows }) =>
    [
      `${title}:`,
      ...rows.map((row) => (row.canOpen ? row.caption : `(${row.caption})`) + (row.canAdd ? "+" : "")),
    ].join(" "),
  );

const usual = { isLy: false, isCz: true };

test("the owner sees every row that the company's switches allow", () => {
  setStorageSync("userType", 1);
  expect(seen(saleMenu(usual))).toEqual([
    "销售: 销售预定+ 销售+ 销售退货+ 客户列表+ 客户储值+",
    "资料: 仓库+ 结算账号+ 辅助资料",
  ]);
  // Stored value disappears here although isCz is true, because isLy hides that row as well.
  expect(seen(saleMenu({ isLy: true, isCz: true }))[0]).toBe("销售: 出库预定+ 出库+ 出库退货+ 客户列表+");
  expect(seen(saleMenu({ isLy: false, isCz: false }))[0]).not.toContain("客户储值");
  expect(seen(roomMenu({ isLy: true }))[1]).toBe("进货: 入库预定+ 入库+ 入库退货+ 供应商+");
  expect(seen(financeMenu({ isDz: false, hasLog: true }))[0]).toBe(
    "往来账: 应收欠款 收款+ 应付欠款 付款+ 核销+ 资金流水",
  );
  expect(seen(financeMenu({ isDz: true, hasLog: false }))[0]).toBe("往来账: 客户对账 收款+ 供应商对账 付款+ 核销+");
  expect(seen(analysisMenu({ hasSalesmen: false }))[2]).toBe("业绩统计: 员工业绩排行榜");
});

test("every kind of bill can be begun from a menu, and every add button leads to a screen", () => {
  const menus = [saleMenu(usual), roomMenu({ isLy: false }), financeMenu({ isDz: false, hasLog: true }), myMenu];
  // Rows without an add address fall out through the empty array, so the second check below sees
  // real targets only.
  const targets = menus.flat().flatMap(({ rows }) => rows.flatMap(({ add }) => add ?? []));
  // arrayContaining lets the menus lead to more than bills, such as the editors of customers and
  // warehouses.
  expect(targets).toEqual(expect.arrayContaining(allBillKinds.map(billScreen)));
  expect(targets.filter((target) => !isAddress(target))).toEqual([]);
});

test("without any right the titles and the rows without a gate of their own stay", () => {
  // A row gated by root stays in brackets, while one gated by rowRoot is gone: 结算账号 and 辅助资料 are
  // missing here, and 查询 keeps nothing but its title.
  expect(seen(saleMenu(usual))).toEqual(["销售: (销售预定) (销售) (销售退货) (客户列表) (客户储值)", "资料: (仓库)"]);
  expect(seen(roomMenu({ isLy: false }))).toEqual([
    "商品库: (商品列表)",
    "进货: (进货预定) (进货) (进货退货)",
    "库存: (调拨) (盘点) (组装拆卸) (其他入库) (其他出库)",
    "查询:",
  ]);
  expect(seen(analysisMenu({ hasSalesmen: true }))).toEqual(["利润统计:", "进货统计:", "业绩统计:"]);
});

// Rights joined by & are needed together. With both _form rights but only otpurchase_add, 盘点 opens
// yet has no plus.
test.each([
  ["sale_add", () => saleMenu(usual), "销售: (销售预定) (销售)+ (销售退货) (客户列表) (客户储值)"],
  ["basics_form", () => saleMenu(usual), "资料: 仓库"],
  ["basics_form eft_form", () => saleMenu(usual), "资料: 仓库 结算账号+"],
  ["basics_form", () => roomMenu({ isLy: false }), "进货: (进货预定) (进货) (进货退货)"],
  ["basics_add", () => roomMenu({ isLy: false }), "进货: (进货预定) (进货) (进货退货) 供应商+"],
  [
    "otpurchase_form otsale_form otpurchase_add",
    () => roomMenu({ isLy: false }),
    "库存: (调拨) 盘点 (组装拆卸) 其他入库+ 其他出库",
  ],
  ["data_form sale_form", () => analysisMenu({ hasSalesmen: true }), "业绩统计: 员工业绩排行榜 业务员业绩排行榜"],
  ["auxiliary_form", () => baseMenu, "辅助资料: 商品分类 属性设置 计量单位 商品品牌"],
  [
    "auxiliary_add senior_form",
    () => myMenu,
    "undefined: (仓库) (商品分类)+ (属性设置)+ (计量单位)+ (商品品牌)+ 店铺管理",
  ],
])("with %s", (codes, menu, expected) => {
  holds(codes);
  // One whole section must match; the other sections of the menu are not looked at.
  expect(seen(menu())).toContain(expected);
});
