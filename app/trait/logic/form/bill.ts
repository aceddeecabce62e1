import { billFacts, type GoodsBillKind, type Partner } from "@contract/bills";
import { ref } from "vue";
import { keepPart } from "../../drafts";
import { _alert } from "../../feedback";
import { takeBack } from "../../handBacks";
import { holdSaves } from "../../openQuestions";
import { firstAnswer } from "../../lastKnown";
import { getAccountState, getAllWare, getCustomerState, getSupplierState, getWareState, type Named } from "../global";
import { followLines, newCart, type Cart } from "./cart";
import { takeLines } from "./handBack";
import { moveLines, type Sums } from "./lines";
import { useBillHead, type HeadOptions } from "./head";
import type { LoadedBill } from "./source";

type Value = string | number;

export interface BillOptions extends Omit<HeadOptions<GoodsBillKind>, "changesItsSource"> {
  /** After the user has changed the lines; exact sums. */
  onSums?: (sums: Sums) => void;
  /** After a customer was picked: takes what he brings along. */
  onCustomer?: () => Promise<unknown>;
  /** Of an assembly: what is made of the bill's goods. */
  made?: Cart;
}

/** Everything a goods bill screen holds; the operations of the engine take it as their first argument. */
export function useBill(kind: GoodsBillKind, own: BillOptions = {}) {
  const knownWares = firstAnswer("warehouses");
  const { billModuleCode: code = "", partner, isPayable, isTransfer = false } = billFacts(kind);
  /** Records of which a new bill takes the only one. */
  const records: ("account" | Partner)[] = [];
  if (isPayable) records.push("account");
  if (partner) records.push(partner);

  const { firstSaleType } = own;
  const head = useBillHead(kind, { onLoaded, onNew, onHandBack, firstSaleType });
  const bill = Object.assign(head, newCart(code, own.made ? "1" : ""), {
    needChooseWare: knownWares.read()?.length !== 1 || isTransfer,
    /** 1: it holds lines that were read from a text. */
    isByAi: 0 as 0 | 1,
    /** Of a return: the sale whose goods come back, if it was made from one. */
    saleId: "" as Value,
    /** Opens the public view of the loaded bill. */
    shareStr: "",
    /** The company's only or usual warehouse has been looked for. */
    isPlaced: false,
    placing: Promise.resolve(),
    /** Nobody knows yet whether the sale type that the phone remembers counts. */
    isTypeOpen: false,
  });
  const carts: Cart[] = own.made ? [bill, own.made] : [bill];
  for (const cart of carts) {
    keepPart(cart.warehouseField, cart, { fields: ["chooseGoodsList", "totalNums", "totalPrice"] });
  }
  /** What a picked customer brings is on its way: a reload loses the answer, and asks anew. */
  const isCustomerDue = keepPart("customerDue", ref(false));
  keepPart("origin", bill, { fields: ["isByAi"] });
  bill.formData.warehouse = "";
  if (own.made || isTransfer) bill.formData.towarehouse = "";
  for (const name of records) bill.formData[name] = "";
  const lines = followLines(bill, own.onSums);
  const madeLines = own.made && followLines(own.made);

  function onLoaded(reply: LoadedBill<GoodsBillKind>): void {
    const { class: header, chooseList, totalNums, totalPrice, warehouseInfo, shareStr, ...more } = reply;
    bill.shareStr = shareStr;
    bill.saleId = header.sale_id ?? "";
    if (bill.source.made?.saved) bill.basis = JSON.stringify([totalNums, totalPrice, header.depositFree]);
    if (more.othersWait) void _alert("这些商品已在其他待审核的单据中，请勿重复开单");
    lines.load(chooseList, { totalNums, totalPrice });
    madeLines?.load(more.chooseList1, { totalNums: more.totalNums1 ?? 0, totalPrice: more.totalPrice1 ?? 0 });
    bill.set("warehouse", header.warehouseinfo);
    bill.set("towarehouse", warehouseInfo?.toInfo);
    for (const name of records) bill.set(name, header[`${name}info`]);
    own.onLoaded?.(reply);
    startPlacing();
  }

  function onNew(): void {
    const states = { customer: getCustomerState, supplier: getSupplierState, account: getAccountState };
    for (const name of records) bill.presetOnly(name, states[name]());
    own.onNew?.();
    startPlacing();
  }

  let isCustomerAsked = false;
  async function lookUpCustomer() {
    const { customer } = bill.formData;
    isCustomerDue.value = true;
    isCustomerAsked = true;
    await own.onCustomer?.();
    if (bill.formData.customer === customer) isCustomerDue.value = false;
  }

  function onHandBack(): void {
    for (const field of ["warehouse", "towarehouse"] as const) {
      const warehouse = bill.takePicked(field);
      const cart = warehouse && carts.find((each) => each.warehouseField === field);
      if (cart) moveLines(cart.curModule, cart.chooseGoodsList, warehouse);
    }
    const picked = records.filter((name) => bill.takePicked(name));
    takeLines(carts);
    if (takeBack("aiChoose")) bill.isByAi = 1;
    if (picked.includes("customer") || (isCustomerDue.value && !isCustomerAsked)) void lookUpCustomer();
    own.onHandBack?.();
  }

  /** Looks for the warehouse of a bill that has none; it is not saved before that is known. */
  function startPlacing() {
    bill.placing = findWarehouse().then(() => {
      bill.isPlaced = true;
    });
    holdSaves(bill.placing, bill.screen);
  }

  async function findWarehouse() {
    const { formData } = bill;
    // A loaded bill may lie in any warehouse: its field is there at once, however slow the list of warehouses is.
    const isLoadedWithOne = !!formData.warehouse;
    if (isLoadedWithOne) bill.needChooseWare = true;

    const all = await getAllWare();
    if (all) knownWares.write(all);
    const onlyOne = all?.length === 1 && !isLoadedWithOne ? all[0] : undefined;
    bill.needChooseWare = !onlyOne || isTransfer;

    // Loaded with the bill, chosen meanwhile, or put back with what a reload had interrupted.
    if (formData.warehouse) return;
    const module = kind === "allocation" || kind === "packdis" ? kind : "";
    const found = onlyOne ?? (await getWareState(module))?.info;
    if (!found?.id) return;
    // The usual warehouse is that of the bill's own goods; the only one also takes what an assembly makes of them.
    for (const cart of onlyOne ? carts : [bill]) presetWarehouse(cart, found);
  }

  /** Where nothing was chosen yet, for the lines too. */
  function presetWarehouse({ warehouseField, chooseGoodsList }: Cart, warehouse: Named) {
    if (bill.formData[warehouseField]) return;
    bill.set(warehouseField, warehouse);
    for (const line of chooseGoodsList.filter((each) => !each.warehouse)) {
      Object.assign(line, { warehouse: warehouse.id, warehouseDis: warehouse.name });
    }
  }

  return bill;
}

export type Bill = ReturnType<typeof useBill>;

/** The bill's customer or supplier, for whom prices are asked. */
export const personOf = ({ kind, formData }: Bill): Value => formData[billFacts(kind).partner ?? ""] ?? "";
