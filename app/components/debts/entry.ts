import { _err } from "@/trait/feedback";
import { openByNumber } from "@/trait/logic/form/billList";
import { asAddress, jump } from "@/trait/navigation";
import { billKinds, type PageModule } from "@contract/bills";

/** A bill in a partner's book. */
export interface Entry {
  id?: string;
  type: { nod: string | number; name: string };
  number: string;
  time: string;
  /** Of the bill's screen; "" without one. */
  module?: string;
  root?: string | number;
}

export const titleOf = ({ type, number }: Entry) => (number ? `${type.name}：${number}` : type.name);

/** Only sales, purchases and what came back of them have a public view. */
export function openShared({ module = "", number }: Entry, encodeStr: string) {
  if (!encodeStr) return;
  const pkg = Object.hasOwn(billKinds, module) && billKinds[module as PageModule].pkg;
  jump("nt", asAddress(`/${pkg}/${module}/shareDetail`), { encodeStr, number });
}

/** A row without `root` refuses nobody. */
export function openEntry({ module, number, root }: Entry) {
  if (!module || !Object.hasOwn(billKinds, module)) _err("此单据类型暂不支持查看");
  else if (root !== undefined && Number(root) !== 1) _err("抱歉您无查看权限");
  else openByNumber(module as PageModule, number);
}
