import type { BillKind } from "@contract/bills";
import type { Replies } from "@contract/replies";
import { shallowRef, type ShallowRef } from "vue";
import { _err } from "@/trait/feedback";
import { openBill } from "@/trait/logic/form/billList";
import type { Named } from "@/trait/logic/global";
import { getInfo, type Params } from "@/trait/request";
import type { Field } from "../form-field/field";
import type { SortOption } from "../list-screen/list";

export const ledgerSorting: readonly SortOption[] = [
  { name: "默认排序", notIcon: true },
  { name: "操作时间", field: "time" },
];

/** A filter whose codes the screen knows itself. */
export const codeFilter = (field: string, label: string, entries: readonly Named[]): Field => ({
  field,
  label,
  entry: "sheet",
  load: async () => entries,
  placeholder: `请选择${label}`,
});

/** Opens the bill behind a movement, or says why not. A row without `root` refuses nobody. */
export function openBehind(kind: BillKind | undefined, id: string | number, root?: string | number) {
  if (!kind) _err("此单据类型不支持查看");
  else if (root !== undefined && Number(root) !== 1) _err("抱歉您无查看权限");
  else openBill(kind, id);
}

interface Totals<Info> {
  totals: ShallowRef<Info | undefined>;
  /** Why they did not come; "" while nothing is wrong. */
  problem: ShallowRef<string>;
  load: (filters: Params) => Promise<void>;
}

/** The totals of what a list shows. They stay until new ones come; the late ones of an earlier question do not count. */
export function useTotals<Path extends keyof Replies>(path: Path): Totals<Replies[Path]> {
  const totals = shallowRef<Replies[Path]>();
  const problem = shallowRef("");
  let asked = 0;
  return {
    totals,
    problem,
    async load(filters: Params) {
      const turn = ++asked;
      problem.value = "";
      const onRefused = (why: string) => {
        if (turn === asked) problem.value = why || "数据获取失败";
      };
      const reply = await getInfo(path, filters, { onRefused });
      if (reply && turn === asked) totals.value = reply.info;
    },
  };
}
