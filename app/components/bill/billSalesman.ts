import type { GoodsBill } from "@contract/replies/loadedBills";
import { isNotOff, type SysCfg } from "@contract/sysCfg";
import { reactive, ref } from "vue";
import { keepPart } from "@/trait/drafts";
import type { Bill } from "@/trait/logic/form";
import { getSalesmanState, storedSysCfg, type Named } from "@/trait/logic/global";

/**
 * Who sold: a new bill takes the usual one, and a customer brings his own, who goes with him. One who was picked stays,
 * and so does that of a loaded bill with its customer.
 * Orders have a switch of their own.
 */
export function useBillSalesman(bill: () => Bill, setting: "isCanSalesman" | "isCanSalesmanSor" = "isCanSalesman") {
  const isShown = ref(isNotOff(storedSysCfg()?.[setting]));
  const state = keepPart(
    "salesman",
    reactive({
      /** With whom the bill began. */
      first: null as Named | null,
      isPicked: false,
      /** Whose bill it was when it was loaded. */
      loadedFor: null as string | number | null,
    }),
  );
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
      const loadedFor = header.customerinfo?.id ?? null;
      Object.assign(state, { first: header.salesmaninfo ?? null, isPicked: false, loadedFor });
    },
    start() {
      const asked = getSalesmanState();
      bill().presetOnly("salesman", asked);
      void asked.then((usual) => {
        if (usual?.info.id) state.first = usual.info;
      });
    },
    onHandBack() {
      if (bill().takePicked("salesman")) state.isPicked = true;
    },
    takeFrom({ salesmanInfo }: { salesmanInfo?: Named | null }) {
      if (state.isPicked) return;
      const isLoaded = String(bill().formData.customer) === String(state.loadedFor);
      const own = isLoaded ? undefined : salesmanInfo;
      bill().set("salesman", own ?? state.first ?? { id: "", name: "" });
    },
    /** While nobody sees salesmen, a bill neither takes one nor loses its own. */
    record: () => ({ salesman: isShown.value ? bill().formData.salesman : broughtAlong }),
  };
}
