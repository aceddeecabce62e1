import type { GoodsBill } from "@contract/replies/loadedBills";
import { isNotOff, type SysCfg } from "@contract/sysCfg";
import { ref } from "vue";
import type { Bill } from "@/trait/logic/form";
import { getSalesmanState, storedSysCfg, type Named } from "@/trait/logic/global";

/** Who sold: a new bill takes the usual one, and another customer brings his own. Orders have a switch of their own. */
export function useBillSalesman(bill: () => Bill, setting: "isCanSalesman" | "isCanSalesmanSor" = "isCanSalesman") {
  const isShown = ref(isNotOff(storedSysCfg()?.[setting]));
  /** The first look-up after a load keeps the bill's own salesman. */
  let isKept = false;
  /** Whom the bill named when it came. */
  let broughtAlong: string | number = "";
  return {
    isShown,
    follow: (sysCfg: SysCfg) => {
      isShown.value = isNotOff(sysCfg[setting]);
    },
    load({ class: header }: GoodsBill) {
      bill().set("salesman", header.salesmaninfo);
      broughtAlong = header.salesmaninfo?.id ?? "";
      isKept = true;
    },
    start: () => bill().presetOnly("salesman", getSalesmanState()),
    /** One who was picked while the customer was asked for stays. */
    takeFrom(customer: { salesmanInfo?: Named | null }, was: Bill["formData"]) {
      if (!isKept && bill().formData.salesman === was.salesman) bill().set("salesman", customer.salesmanInfo);
      isKept = false;
    },
    /** While nobody sees salesmen, a bill neither takes one nor loses its own. */
    record: () => ({ salesman: isShown.value ? bill().formData.salesman : broughtAlong }),
  };
}
