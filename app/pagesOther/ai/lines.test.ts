import type { MeantGoods } from "@contract/replies/orderText";
import { expect, test } from "vitest";
import { type TextLine, toLine } from "./lines";

const goods = { id: 7, name: "毛巾", number: "暂无", buy: 5, sell: 10, retail: 12, unitinfo: { id: 3, name: "箱" } };
const graded = { gradePriceFill: "discount", gradePriceOr: 20, gradePrice: 18, gradeDiscount: 90 };
const wholesale = { chooseType: 4, saleType: "xs" };
const retail = { chooseType: 4, saleType: "ls" };
const start = (price: number, discount = 100, discountprice = price) => ({ price, discount, discountprice });

test.each([
  [wholesale, { theLastPrice: 9 }, start(9), 27],
  [wholesale, { theLastPrice: "0.00", ...graded }, start(20, 90, 18), 54],
  [wholesale, { theLastPrice: "" }, start(10), 30],
  [retail, { theLastPrice: 9 }, start(12), 36],
  [{ chooseType: 6, saleType: "" }, { theLastPrice: 9, gradePrice: 11 }, start(11), 33],
  [{ chooseType: 1, saleType: "" }, {}, start(5), 15],
])("%j with %j", (opening, prices, price, total) => {
  const wish = { nums: "3", goodsInfo: { ...goods, ...prices } as unknown as MeantGoods } as TextLine;
  const line = toLine(wish, { ...opening, code: "xs", person: "", warehouse: "2", warehouseDis: "主仓" });
  expect(line).toMatchObject({ ...price, total, unit: 3, unitName: "箱", attr: -1, number: "", warehouse: "2" });
});
