import { billKind, type BillLine, type PageModule } from "@contract/bills";
import { billModule } from "@contract/codes";
import { getAccountState, getAllWare, getCustomerState, getSupplierState, getWareState, type Named } from "../global";
import { followLines } from "./cart";
import { takeLines } from "./handBack";
import { moveLines, takeLoaded, type Sums } from "./lines";
import { useBillHead, type HeadOptions, type HeadReply } from "./head";

type Value = string | number;

export interface BillReply extends HeadReply {
  chooseList?: BillLine[];
  totalNums: Value;
  totalPrice: Value;
  shareStr?: string;
}

export interface BillOptions extends Omit<HeadOptions, "onLoaded"> {
  onLoaded?: (reply: BillReply) => void;
  /** After the user has changed the lines; exact sums. */
  onSums?: (sums: Sums) => void;
  /** After a customer was picked. */
  onCustomer?: () => void;
}

/** As the bill before found it: a row that came late would push the others from under the thumb. */
let hasSeveralWares = false;

/** Everything a goods bill screen holds; the operations of the engine take it as their first argument. */
export function useBill(kind: PageModule, own: BillOptions = {}) {
  const { billModuleCode: code = "", partner } = billKind(kind);
  /** Records of which a new bill takes the only one. */
  const partners = partner ? (["account", partner] as const) : [];

  const head = useBillHead(kind, {
    onLoaded(reply) {
      const { chooseList, totalNums, totalPrice } = reply as BillReply;
      Object.assign(bill, { chooseGoodsList: takeLoaded(chooseList), totalNums, totalPrice });
      lines.settle();
      bill.set("warehouse", reply.class.warehouseinfo);
      for (const name of partners) bill.set(name, reply.class[`${name}info`]);
      own.onLoaded?.(reply as BillReply);
      bill.placing = findWarehouse().then(() => void (bill.isPlaced = true));
    },
    onNew() {
      const states = { customer: getCustomerState, supplier: getSupplierState, account: getAccountState };
      for (const name of partners) {
        void states[name]().then((state) => Number(state?.num) === 1 && bill.preset(name, state?.info));
      }
      own.onNew?.();
      bill.placing = findWarehouse().then(() => void (bill.isPlaced = true));
    },
    onHandBack() {
      bill.takePicked("salesman");
      const warehouse = bill.takePicked("warehouse");
      if (warehouse) changeWarehouse(warehouse);
      bill.takePicked("towarehouse");
      const picked = partners.filter((name) => bill.takePicked(name));
      takeLines(bill);
      if (picked.includes("customer")) own.onCustomer?.();
      own.onHandBack?.();
    },
  });
  const bill = Object.assign(head, {
    /** By which tax and price rules know its lines. */
    curModule: code,
    chooseGoodsList: [] as BillLine[],
    totalNums: 0 as Value,
    totalPrice: 0 as Value,
    needChooseWare: hasSeveralWares,
    /** The company's only or usual warehouse has been looked for. */
    isPlaced: false,
    placing: Promise.resolve(),
  });
  bill.formData.warehouse = "";
  for (const name of partners) bill.formData[name] = "";
  const lines = followLines(bill, own.onSums);

  /** Goods that leave lose what was picked from the stock of the old warehouse. */
  function changeWarehouse(warehouse: Named) {
    if (billModule(code)?.arrives) placeLines(warehouse, bill.chooseGoodsList);
    else moveLines(code, bill.chooseGoodsList, warehouse);
  }
  function placeLines({ id, name }: Named, which: BillLine[]) {
    for (const line of which) Object.assign(line, { warehouse: id, warehouseDis: name });
  }

  async function findWarehouse() {
    const { formData } = bill;
    if (formData.warehouse) bill.needChooseWare = true;
    const all = await getAllWare();
    hasSeveralWares = all?.length !== 1;
    const isOnly = !hasSeveralWares && !formData.warehouse;
    bill.needChooseWare = !isOnly;
    if (formData.warehouse) return;
    const module = kind === "allocation" || kind === "packdis" ? kind : "";
    const found = isOnly ? all![0] : (await getWareState(module))?.info;
    if (!found?.id || formData.warehouse) return;
    bill.set("warehouse", found as Named);
    placeLines(
      found as Named,
      bill.chooseGoodsList.filter(({ warehouse }) => !warehouse),
    );
  }
  return bill;
}

export type Bill = ReturnType<typeof useBill>;

/** The bill's customer or supplier, for whom prices are asked. */
export const personOf = ({ kind, formData }: Bill): Value => formData[billKind(kind).partner ?? ""] ?? "";
