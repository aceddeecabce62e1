import type { BillKind } from "@contract/bills";
import { _err } from "@/trait/feedback";
import { openBill } from "@/trait/logic/form/billList";
import type { Named } from "@/trait/logic/global";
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
