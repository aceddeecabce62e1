import type { BillLine } from "@contract/bills";
import { takeStorageSync } from "../../storage";
import type { Named } from "../global";
import { fillTax, insertCopy, moveLines, removeLine, replaceLine } from "./lines";

interface Form {
  curModule: string;
  formData: Record<string, string | number>;
  formDataDis: Record<string, string>;
  chooseGoodsList: BillLine[];
}
interface Rules {
  partners: readonly string[];
  /** Another warehouse empties what was picked from the stock of the one before. */
  losesStock: boolean;
}

/** Applies what other screens hand back to a bill; the order decides where two touch the same. Gives what was picked. */
export function takeHandBack(bill: Form, { partners, losesStock }: Rules): string[] {
  const pick = (field: string) => {
    const picked = takeStorageSync<Named>(`${field}ChooseRet`);
    if (!picked) return undefined;
    bill.formData[field] = picked.id;
    bill.formDataDis[field] = picked.name;
    return picked;
  };
  pick("user");
  pick("salesman");
  const warehouse = pick("warehouse");
  if (warehouse && losesStock) moveLines(bill.curModule, bill.chooseGoodsList, warehouse);
  pick("towarehouse");

  const goods = takeStorageSync<BillLine[]>("goodsChooseRet");
  if (goods) bill.chooseGoodsList = [...bill.chooseGoodsList, ...fillTax(bill.curModule, goods)];

  const picked = partners.filter(pick);

  const edited = takeStorageSync<BillLine>("cartEditDataRet");
  if (edited) bill.chooseGoodsList = replaceLine(bill.chooseGoodsList, edited);
  const copied = takeStorageSync<BillLine>("cartCopyDataRet");
  if (copied) bill.chooseGoodsList = insertCopy(bill.chooseGoodsList, copied);
  const deleted = takeStorageSync<BillLine>("cartDel");
  if (deleted) bill.chooseGoodsList = removeLine(bill.chooseGoodsList, deleted);
  takeStorageSync("isPackdisSource");
  return picked;
}
