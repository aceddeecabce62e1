import type { Asked } from "@/trait/asked";
import { takeBack } from "@/trait/handBacks";
import { billFacts, billKinds, partnerTitles, type BillKind } from "@contract/bills";
import type { ListedBill } from "@contract/replies/listedBills";
import { isNotOff, isOn } from "@contract/sysCfg";
import { computed, proxyRefs, type ShallowUnwrapRef } from "vue";
import { onShow, readAtShow, useQuery } from "@/platform/screens";
import { _act } from "@/trait/feedback";
import { delCommon, toAddCommon, toEditCommon } from "@/trait/logic/form/billList";
import { isHideLinePrice, useSysCfg } from "@/trait/logic/global";
import type { Field } from "../form-field/field";
import { givenOnce, listPartsAt, type Filters } from "../list-screen/list";
import { billFilters, billSorting } from "./filters";
import { stepsFor } from "./menu";

interface BillListDefinition {
  kind: BillKind;
  filterFields: readonly Field[];
  /** In place of the kind's own. */
  title?: string;
  /** How the rows are called while there are none. */
  name?: string;
  /** What the list opens with, until 清空条件, unless the home page asked for something else. */
  opensWith?: { filters: Filters; shown: Record<string, string> };
  /** Told what counts after 确定 and after 清空条件. */
  onChosen?: (filters: Filters, shown: Record<string, string>) => void;
  /** Which of a bill's amounts a row shows. */
  amount?: "discount" | "actual" | "total";
  /** Sums over all rows are asked for with them, by the same filters. */
  sums?: readonly Asked[];
  /** What else stands above the rows is loaded with them, by the same filters. */
  onReload?: (filters: Filters) => void;
}

function billListParts(definition: BillListDefinition) {
  const { kind, filterFields, amount, onChosen } = definition;
  const { titleLy, partner, billModuleCode: code = "" } = billFacts(kind);
  const { title = billFacts(kind).title, name = title } = definition;
  const refreshKey = `${kind}Refresh` as const;
  const { sysCfg, refresh } = useSysCfg();
  const hasSalesman = () => isNotOff(sysCfg.value[kind === "sor" ? "isCanSalesmanSor" : "isCanSalesman"]);

  /** What the home page asked to see. */
  const { flag } = useQuery();
  const opensWith = flag ? { filters: { flag }, shown: {} } : definition.opensWith;

  takeBack(refreshKey); // a list that opens is fresh
  const list = listPartsAt({
    url: `/${billKinds[kind].serverModule}/lists`,
    hasOwnIds: true,
    title: name,
    keywordPlace: filterFields.includes(billFilters.goods)
      ? ["单号", ...(partner ? [partnerTitles[partner]] : []), "商品", "备注"].join("、")
      : "单号、备注",
    sortOptions: billSorting(kind),
    filterFields: filterFields.map((field) => (field.field === "salesman" ? { ...field, when: hasSalesman } : field)),
    filters: givenOnce<Filters>(opensWith?.filters ?? {}),
    shown: givenOnce(opensWith?.shown ?? {}),
    onChosen,
    confirmDropsKeyword: true,
    sums: definition.sums,
    onReload(filters) {
      definition.onReload?.(filters);
      void refresh();
    },
  });
  onShow(() => {
    if (takeBack(refreshKey)) void list.reload();
  });

  const edit = ({ id }: ListedBill) => toEditCommon(kind, id);
  async function del({ id }: ListedBill) {
    if (await delCommon(kind, id, list.reload)) list.rmItemByField("id", id);
  }

  return {
    ...list,
    amount,
    shownTitle: computed(() => (titleLy && isOn(sysCfg.value.isCanLy) ? titleLy : title)),
    isAmountHidden: readAtShow(() => isHideLinePrice(code)),
    add: () => toAddCommon(kind),
    edit,
    async openItemMenu(row: ListedBill) {
      const steps = [
        { name: "编辑", run: () => edit(row) },
        { name: "删除", run: () => del(row) },
        ...stepsFor(kind, row),
      ];
      const names = steps.map(({ name }) => name);
      void (await _act(names, steps))?.value.run();
    },
  };
}

export type BillList = ShallowUnwrapRef<ReturnType<typeof billListParts>>;

/** The list of one kind of bill: filters, rows, the menu of a row, and reloading after a bill was saved. */
export const useBillList = (definition: BillListDefinition): BillList => proxyRefs(billListParts(definition));
