import { isBillKind } from "@contract/bills";
import { _err } from "@/trait/feedback";
import { openBill } from "@/trait/logic/form/billList";
import { jump } from "@/trait/navigation";

interface Source {
  module: string;
  root?: string | number;
  typedata: { id: string | number; goods?: string | number };
}

/** Opens what moved the goods, or says why not. A row without `root` refuses nobody. */
export function openSource({ module, root, typedata }: Source) {
  if (!module) _err("此单据类型暂不支持查看");
  else if (root !== undefined && Number(root) !== 1) _err("抱歉您无查看权限");
  else if (module === "startStock") jump("nt", "/pagesMain/goods/goods", { id: typedata.goods, toStartStock: 1 });
  else if (isBillKind(module)) openBill(module, typedata.id);
}

/** How the movements of one item are asked for, also those of pieces without one: nothing asks for all. */
export const oneItem = (item: string) => item || "-1";
