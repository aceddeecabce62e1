import type { TabRow } from "@contract/bills";
import type { SaleBill } from "./bill";

/** "direct" the first save, "btn" a further one, "exa" save and approve. */
export type SaveMethod = "direct" | "btn" | "exa";

/** A sale as it is posted. */
export function saleRecord(
  { bill, money, sale }: Pick<SaleBill, "bill" | "money" | "sale">,
  { rows, pictures, method }: { rows: TabRow[]; pictures: string; method: SaveMethod },
) {
  const { discount, cost, actual, deposit, totalSum, integral_val, dk } = money;
  const { sorId } = bill.source;
  const delivery = sale.deliveryOpen
    ? {}
    : { deliverytime: "", deliveryname: "", deliverymobile: "", deliveryaddress: "" };
  return {
    ...bill.formData,
    ...delivery,
    total: bill.totalPrice,
    discount,
    cost,
    actual,
    deposit,
    money: money.money,
    total_sum: totalSum,
    debt: "",
    integral_val,
    [bill.isCanUpMoreImg ? "files" : "file"]: pictures,
    method,
    tab: JSON.stringify(rows),
    saleopen: sale.saleOpen ? 1 : 0,
    delivery: sale.deliveryOpen ? 1 : 0,
    syncDev: sale.syncDevOpen ? 1 : 0,
    priceType: sale.saleType === "ls" ? 2 : 1,
    ...(sorId ? { source: sorId } : {}),
    ...(money.isCz && money.autoBalance ? { balance: dk } : {}),
  };
}
