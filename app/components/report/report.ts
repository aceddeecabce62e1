import type { Rows } from "@contract/replies";
import { isNotOff } from "@contract/sysCfg";
import { computed, proxyRefs, type ShallowUnwrapRef } from "vue";
import { readAtShow } from "@/platform/screens";
import { useAsked } from "@/trait/asked";
import { isHidePrice, isHideSalePrice } from "@/trait/auth";
import { getDateTime, getMonthBegin } from "@/trait/dateTime";
import { _cfm } from "@/trait/feedback";
import { getSym, isCanOtherCost, isCanTaxFunc, isCanZpRet, useSysCfg, type BillModuleCode } from "@/trait/logic/global";
import { followToday } from "@/trait/runningPeriod";
import type { Field } from "../form-field/field";
import { listParts, givenOnce, type Filters, type SortOption } from "../list-screen/list";
import { shownSummary, type Gates, type Sums } from "./cells";

interface ReportDefinition {
  url: string;
  title: string;
  keywordPlace: string;
  filterFields: readonly Field[];
  sortOptions?: readonly SortOption[];
  /** Filters at the start and after 清空条件, beside the fields. */
  filters?: () => Filters;
  /** Filters that come with the address; the period of the month comes by itself. */
  opening?: Filters;
  /** That period ends now, not with the day. */
  endsNow?: true;
  shown?: () => Record<string, string>;
  /** By whose rules its lines carry tax. */
  taxCode?: BillModuleCode;
  /** Rows by item on demand, and gifts alone. */
  hasItems?: true;
  /** Sums over all rows. */
  summary?: Sums;
  /** Title of what a tap on a sum tells. */
  breakdownTitle?: string;
}

/** What the company and this user make of every report of one side. */
export const useGates = (taxCode?: BillModuleCode) => {
  const hasTax = !!taxCode && isCanTaxFunc(taxCode);
  const hasExpenses = isCanOtherCost();
  return readAtShow((): Gates => ({
    hasTax,
    hasExpenses,
    hidesCost: isHidePrice(),
    hidesSales: isHideSalePrice(),
  }));
};

function reportParts<Row extends object>(definition: ReportDefinition) {
  const { filterFields, summary, hasItems, breakdownTitle = "提示" } = definition;
  const gates = useGates(definition.taxCode);
  const { sysCfg, refresh } = useSysCfg();
  const totals = summary && useAsked(summary.path);
  const hasSalesman = () => isNotOff(sysCfg.value.isCanSalesman);

  const month = () => ({ start_time: getMonthBegin("nyrsf"), end_time: getDateTime("nyrsf", !definition.endsNow) });
  const opening = givenOnce<Filters>({ ...month(), ...definition.opening });
  const list = listParts<Row & { id?: unknown }>({
    ...definition,
    sortOptions: definition.sortOptions ?? [],
    filterFields: filterFields.map((field) => (field.field === "salesman" ? { ...field, when: hasSalesman } : field)),
    filters: () => ({ ...(hasItems && { openAttr: 0, zp: 0 }), ...definition.filters?.(), ...opening() }),
    confirmDropsKeyword: true,
    sums: totals && [totals],
    onReload: () => void refresh(),
  });

  followToday(list.llParams, month, list.change);

  return {
    ...list,
    gates,
    byItem: computed(() => list.llParams.openAttr === 1),
    canPickGifts: !!hasItems && isCanZpRet(),
    hasItems: !!hasItems,
    figures: computed(() => shownSummary(summary?.figures ?? [], totals?.info, gates.value, getSym())),
    /** Rows of a new search may be there before their sums. */
    hasFormerSums: computed(() => !!totals?.info && !totals.isLatest),
    explain: (breakdown?: string) => {
      if (breakdown) void _cfm(breakdown, { title: breakdownTitle });
    },
    setByItem: (on: boolean) => void list.change({ openAttr: on ? 1 : 0 }),
  };
}

export type Report<Row extends object> = ShallowUnwrapRef<ReturnType<typeof reportParts<Row>>>;

/** A list of figures that the server has worked out, with their sums above it, for a period and its filters. */
export function useReport<Path extends keyof Rows>(definition: ReportDefinition & { url: Path }): Report<Rows[Path]> {
  return proxyRefs(reportParts<Rows[Path]>(definition));
}
