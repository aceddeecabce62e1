import { _err } from "@/trait/feedback";
import { openByNumber } from "@/trait/logic/form/billList";
import { asAddress, jump } from "@/trait/navigation";
import { billKinds, isBillKind } from "@contract/bills";
import type { DebtEntry } from "@contract/replies/debts";

export const entryTitle = ({ type, number }: DebtEntry) => (number ? `${type.name}：${number}` : type.name);

/** Only sales, purchases and what came back of them have a public view. */
export function openShared({ module, number }: DebtEntry, encodeStr: string) {
  if (!encodeStr) return;
  const pkg = isBillKind(module) && billKinds[module].pkg;
  jump("nt", asAddress(`/${pkg}/${module}/shareDetail`), { encodeStr, number });
}

/** A row without `root` refuses nobody. */
export function openEntry({ module, number, root }: DebtEntry) {
  if (!isBillKind(module)) _err("此单据类型暂不支持查看");
  else if (root === 0) _err("抱歉您无查看权限");
  else openByNumber(module, number);
}
