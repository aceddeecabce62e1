/*
 * Supplies one made-up line of goods to fill a receipt preview.
 */
import type { ReceiptKind } from "@contract/receipt/fields";
import type { ReceiptData } from "@contract/receipt/receipt";

const goods = {
  sortNum: "1",
  code: "125410",
  gnumber: "88001",
  title: "水洗亚麻垫",
  spec: "/蓝格子/大号",
  nums: "2",
  unit: "个",
  discount: "0.8",
  discountPrice: "22.88",
  batch: " ",
  product_time: " ",
  quality_day: " ",
  expire_time: " ",
  serial: " ",
};

/** Shows where everything stands; the captions stay without values. */
export function sampleBill(kind: ReceiptKind): ReceiptData {
  // The figures must agree with the goods above: 28.60 at 0.8 is 22.88, and two make 45.76.
  // Otherwise two at 23.00 make 46.00, without the discount.
  const [price, total] = kind === "sale" ? ["28.60", "45.76"] : ["23.00", "46.00"];
  return { data: { goods: [{ ...goods, price, total }], allnum: "2", alltotal: total } };
}
