/** Bills in the books of customers and suppliers. */
export const itemTypes: Record<number, string> = {
  ...{ 1: "进货单", 3: "进货退货单", 4: "销售单", 5: "销售退货单", 14: "期初欠款", 15: "收款单" },
  ...{ 16: "付款单", 17: "期初欠款" },
};
