import type { BillLine } from "@contract/bills";
import { takeStorageSync } from "../../storage";
import type { Named } from "../global";
import type { Bill, BillOptions } from "./bill";
import { fillTax, insertCopy, moveLines, removeLine, replaceLine } from "./lines";

/** Applies what other screens hand back to a bill; the order decides where two touch the same. */
export function takeHandBack(bill: Bill, { partners, movesLines, onCustomer }: BillOptions) {
  const pick = (field: string, key = `${field}ChooseRet`) => {
    const picked = takeStorageSync<Named>(key);
    if (!picked) return undefined;
    bill.formData[field] = picked.id;
    bill.formDataDis[field] = picked.name;
    return picked;
  };
  pick("user");
  pick("salesman");
  const warehouse = pick("warehouse");
  if (warehouse && movesLines) moveLines(bill.curModule, bill.chooseGoodsList, warehouse);
  pick("towarehouse");

  const goods = takeStorageSync<BillLine[]>("goodsChooseRet");
  if (goods) bill.chooseGoodsList = [...bill.chooseGoodsList, ...fillTax(bill.curModule, goods)];

  for (const partner of partners) if (pick(partner) && partner === "customer") onCustomer?.();

  const edited = takeStorageSync<BillLine>("cartEditDataRet");
  if (edited) bill.chooseGoodsList = replaceLine(bill.chooseGoodsList, edited);
  const copied = takeStorageSync<BillLine>("cartCopyDataRet");
  if (copied) bill.chooseGoodsList = insertCopy(bill.chooseGoodsList, copied);
  const deleted = takeStorageSync<BillLine>("cartDel");
  if (deleted) bill.chooseGoodsList = removeLine(bill.chooseGoodsList, deleted);
  takeStorageSync("isPackdisSource");
}
