import { ref } from "vue";
import type { Figure } from "@/components/figure-row/FigureRow.vue";
import { keepFresh, readAtShow } from "@/platform/screens";
import { checkRoot, getDateTime, getInfo, getMonthBegin, getSym, isHidePrice } from "@/trait";

const nothing = "0.00";

/** Profit and sales since the first of the month. */
export function useMonthFigures() {
  const totals = ref({ grossProfit: nothing, sales: nothing });

  async function load() {
    const month = { start_time: getMonthBegin(), end_time: getDateTime("nyrsfm", true) };
    const reply = await getInfo("/profit_by_goods/count", month);
    if (reply) totals.value = reply.info;
  }
  keepFresh(load);

  return readAtShow((): Figure[] => {
    const sym = getSym();
    const { grossProfit, sales } = checkRoot("data_form") ? totals.value : { grossProfit: nothing, sales: nothing };
    return [
      { label: "本月毛利", value: isHidePrice() ? nothing : grossProfit, sym },
      { label: "本月销售额", value: sales, sym },
    ];
  });
}
