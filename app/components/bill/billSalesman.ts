import type { GoodsBill } from "@contract/replies/loadedBills";
import { isNotOff, type SysCfg } from "@contract/sysCfg";
import { reactive, ref } from "vue";
import { keepPart } from "@/trait/drafts";
import type { Bill } from "@/trait/logic/form";
import { getSalesmanState, storedSysCfg, type Named } from "@/trait/logic/global";

/**
 * Who sold: a new bill takes the usual one, and a customer brings his own, who goes with him. One who was picked stays.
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
      /** The first look-up after a load keeps the bill's own salesman. */
      isKept: false,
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
      Object.assign(state, { first: header.salesmaninfo ?? null, isPicked: false, isKept: true });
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
      if (!state.isKept && !state.isPicked) {
        bill().set("salesman", salesmanInfo ?? state.first ?? { id: "", name: "" });
      }
      state.isKept = false;
    },
    /** While nobody sees salesmen, a bill neither takes one nor loses its own. */
    record: () => ({ salesman: isShown.value ? bill().formData.salesman : broughtAlong }),
  };
}
