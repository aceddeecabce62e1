/** What a bill is called towards its customer or supplier: he pays what we are due, and gets what we owe. */
export const views = {
  sale: {
    price: "discountprice",
    money: { folds: true, due: "应付金额", own: "本单应付" },
    paid: { paid: "实付", open: "待支付" },
  },
  reSale: { price: "price", money: { folds: false, due: "应退金额" }, paid: { paid: "实退", open: "未退" } },
  purchase: {
    price: "price",
    money: { folds: true, due: "应收金额", own: "本单应收" },
    paid: { paid: "实收", open: "待收" },
  },
  rePurchase: { price: "price", money: { folds: false, due: "应退金额" }, paid: { paid: "实退", open: "未退" } },
} as const;
export type SharedKind = keyof typeof views;
