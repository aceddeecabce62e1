import { moveCodes } from "../../contract/ledgers";

/** Bills in the books of customers and suppliers. */
export const itemTypes: Partial<Record<number, string>> = {
  [moveCodes.purchase]: "进货单",
  [moveCodes.rePurchase]: "进货退货单",
  [moveCodes.sale]: "销售单",
  [moveCodes.reSale]: "销售退货单",
  [moveCodes.openingCustomer]: "期初欠款单",
  [moveCodes.gather]: "收款单",
  [moveCodes.payment]: "付款单",
  [moveCodes.openingSupplier]: "期初欠款单",
};
