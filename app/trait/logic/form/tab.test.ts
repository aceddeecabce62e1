import type { BillLine } from "@contract/bills";
import { expect, test } from "vitest";
import { setStorageSync } from "../../storage";
import { getTab } from "./tab";

const line = (changes: Partial<BillLine> = {}): BillLine => ({
  uuid: "u",
  goods: 1,
  attr: -1,
  name: "茶",
  attrStr: "红",
  img: "a.jpg",
  number: "C1",
  sort: 1,
  unit: 5,
  unitName: "个",
  warehouse: 1,
  warehouseDis: "主仓",
  price: 10,
  discount: 95,
  discountprice: 9.5,
  nums: 3,
  total: 28.5,
  length: "2",
  ...changes,
});

test("what only the screen needs stays there; sizes and own fields go along", () => {
  const before = line();
  const sent = line({ batch: "空批次", zp: true, beforeGift: before, inOtherUnits: { 5: before } });
  const { rows } = getTab("sale", [sent]) as { rows: object[] };
  expect(rows).toEqual([
    {
      goods: 1,
      attr: -1,
      name: "茶",
      unit: 5,
      unitName: "个",
      warehouse: 1,
      price: 10,
      discountprice: 9.5,
      discount: 0.95,
      nums: 3,
      total: 28.5,
      length: "2",
      batch: "",
      empty_batch: 1,
      zp: "1",
    },
  ]);
  expect(getTab("purchase", [line({ zp: "0" })])).toMatchObject({ rows: [{ discount: 95, empty_batch: 0, zp: "0" }] });
});

test.each([
  [{ warehouse: "" }, false, "[ 茶 / 红 ]未设置仓库，请检查"],
  [{ nums: 0 }, false, "[ 茶 / 红 ] 数量异常，请检查"],
  [{ nums: 0, attrStr: "" }, false, "[ 茶 ] 数量异常，请检查"],
  [{ nums: "-" }, true, "[ 茶 / 红 ] 数量异常，请检查"],
  [{ nums: -2 }, true, undefined],
  [{ nums: -2 }, false, "[ 茶 / 红 ] 数量异常，请检查"],
  [{ nums: -2, infoId: 7 }, false, undefined],
  [{ nums: "", infoId: 7 }, false, "[ 茶 / 红 ] 数量异常，请检查"],
])("%o, quantities below 0 %s: %s", (changes, isCanNumsF, fault) => {
  setStorageSync("sysCfg", { isCanNumsF: Number(isCanNumsF) });
  expect(getTab("sale", [line(), line(changes)]).fault).toBe(fault);
});
