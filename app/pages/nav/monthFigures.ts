/*
 * Asks for the month's totals and turns them into two figures, masked by the reader's rights.
 */
import type { ComputedRef } from "vue";
import type { Figure } from "@/components/figure-row/FigureRow.vue";
import { keepFresh, readAtShow } from "@/platform/screens";
import { checkRoot, getDateTime, getMonthBegin, getSym, isHidePrice, useAsked, type Asked } from "@/trait";

/**
 * Stands in for a figure the reader may not see. The request is sent all the same.
 */
const hidden = "0.00";

/** Profit and sales since the first of the month. */
export function useMonthFigures(): { figures: ComputedRef<Figure[]>; totals: Asked } {
  const totals = useAsked("/profit_by_goods/count", { isRemembered: true, period: getMonthBegin });
  keepFresh(() => totals.ask({ start_time: getMonthBegin(), end_time: getDateTime("nyrsfm", true) }));

  const figures = readAtShow((): Figure[] => {
    const sym = getSym();
    // A remembered answer from an earlier month gives undefined values, not old sums.
    const month = totals.isOfNow ? totals.info : undefined;
    const mayRead = checkRoot("data_form");
    return [
      { label: "本月毛利", value: mayRead && !isHidePrice() ? month?.grossProfit : hidden, sym },
      { label: "本月销售额", value: mayRead ? month?.sales : hidden, sym },
    ];
  });
  return { figures, totals };
}
