import { billFacts, type GoodsBillKind } from "@contract/bills";
import { keepPart } from "../../drafts";
import { takeBack } from "../../handBacks";
import { holdSaves } from "../../openQuestions";
import { firstAnswer } from "../../lastKnown";
import { getAccountState, getAllWare, getCustomerState, getSupplierState, getWareState, type Named } from "../global";
import { followLines, newCart, type Cart } from "./cart";
import { takeLines } from "./handBack";
import { moveLines, type Sums } from "./lines";
import { useBillHead, type HeadOptions } from "./head";

type Value = string | number;

export interface BillOptions extends HeadOptions<GoodsBillKind> {
  /** After the user has changed the lines; exact sums. */
  onSums?: (sums: Sums) => void;
  /** After a customer was picked. */
  onCustomer?: () => void;
  /** Of an assembly: what is made of the bill's goods. */
  made?: Cart;
}

/** Everything a goods bill screen holds; the operations of the engine take it as their first argument. */
export function useBill(kind: GoodsBillKind, own: BillOptions = {}) {
  const knownWares = firstAnswer("warehouses");
  const { billModuleCode: code = "", partner, isPayable, isTransfer = false } = billFacts(kind);
  /** Records of which a new bill takes the only one. */
  const records = [...(isPayable ? (["account"] as const) : []), ...(partner ? [partner] : [])];

  const head = useBillHead(kind, {
    onLoaded(reply) {
      const { class: header, chooseList, totalNums, totalPrice, warehouseInfo, shareStr, ...more } = reply;
      bill.shareStr = shareStr;
      if (bill.source.made?.saved) bill.basis = JSON.stringify([totalNums, totalPrice, header.depositSup]);
      lines.load(chooseList, { totalNums, totalPrice });
      made?.load(more.chooseList1, { totalNums: more.totalNums1 ?? 0, totalPrice: more.totalPrice1 ?? 0 });
      bill.set("warehouse", header.warehouseinfo);
      bill.set("towarehouse", warehouseInfo?.toInfo);
      for (const name of records) bill.set(name, header[`${name}info`]);
      own.onLoaded?.(reply);
      place();
    },
    onNew() {
      const states = { customer: getCustomerState, supplier: getSupplierState, account: getAccountState };
      for (const name of records) bill.presetOnly(name, states[name]());
      own.onNew?.();
      place();
    },
    onHandBack() {
      bill.takePicked("salesman");
      for (const place of ["warehouse", "towarehouse"] as const) {
        const warehouse = bill.takePicked(place);
        const cart = warehouse && carts.find((each) => each.place === place);
        if (cart) moveLines(cart.curModule, cart.chooseGoodsList, warehouse);
      }
      const picked = records.filter((name) => bill.takePicked(name));
      takeLines(carts);
      if (takeBack("aiChoose")) bill.isByAi = 1;
      if (picked.includes("customer")) own.onCustomer?.();
      own.onHandBack?.();
    },
    firstSaleType: own.firstSaleType,
  });
  const bill = Object.assign(head, newCart(code, own.made ? "1" : ""), {
    needChooseWare: knownWares.read()?.length !== 1 || isTransfer,
    /** 1: it holds lines that were read from a text. */
    isByAi: 0 as 0 | 1,
    /** Opens the public view of the loaded bill. */
    shareStr: "",
    /** The company's only or usual warehouse has been looked for. */
    isPlaced: false,
    placing: Promise.resolve(),
    /** Nobody knows yet whether the sale type that the phone remembers counts. */
    isTypeOpen: false,
  });
  const carts: Cart[] = own.made ? [bill, own.made] : [bill];
  for (const cart of carts) keepPart(cart.place, cart, { fields: ["chooseGoodsList", "totalNums", "totalPrice"] });
  keepPart("origin", bill, { fields: ["isByAi"] });
  bill.formData.warehouse = "";
  if (own.made || isTransfer) bill.formData.towarehouse = "";
  for (const name of records) bill.formData[name] = "";
  const lines = followLines(bill, own.onSums);
  const made = own.made && followLines(own.made);

  /** Where nothing was chosen yet, for the lines too. */
  function presetWarehouse({ place, chooseGoodsList }: Cart, warehouse: Named) {
    if (bill.formData[place]) return;
    bill.set(place, warehouse);
    for (const line of chooseGoodsList.filter((each) => !each.warehouse)) {
      Object.assign(line, { warehouse: warehouse.id, warehouseDis: warehouse.name });
    }
  }

  function place() {
    bill.placing = findWarehouse().then(() => {
      bill.isPlaced = true;
    });
    holdSaves(bill.placing, bill.screen);
  }
  async function findWarehouse() {
    const { formData } = bill;
    const hasOwn = !!formData.warehouse; // what a reload has interrupted is put back later
    if (hasOwn) bill.needChooseWare = true;
    const all = await getAllWare();
    const isOnly = all?.length === 1 && !hasOwn;
    if (all) knownWares.write(all);
    bill.needChooseWare = !isOnly || isTransfer;
    if (formData.warehouse) return;
    const module = kind === "allocation" || kind === "packdis" ? kind : "";
    const found = isOnly ? all![0] : (await getWareState(module))?.info;
    if (!found?.id) return;
    for (const cart of isOnly ? carts : [bill]) presetWarehouse(cart, found);
  }
  return bill;
}

export type Bill = ReturnType<typeof useBill>;

/** The bill's customer or supplier, for whom prices are asked. */
export const personOf = ({ kind, formData }: Bill): Value => formData[billFacts(kind).partner ?? ""] ?? "";
