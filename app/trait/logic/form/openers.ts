import { billFacts } from "@contract/bills";
import { toAiChoose, toGoodsChoose, toToWarehouseChoose, toWarehouseChoose } from "../../chooserJump";
import { stack } from "@/platform/screens";
import { handOver } from "../../handBacks";
import { _cfm, _err, _hideLoading, _loading } from "../../feedback";
import { holdSaves } from "../../openQuestions";
import { until } from "../../until";
import { personOf, type Bill } from "./bill";
import type { Cart } from "./cart";
import type { LoadedHead } from "./head";

const goodsQuery = (bill: Bill, saleType = "", cart: Cart = bill) => ({
  chooseModule: cart.curModule,
  person: personOf(bill),
  saleType,
  warehouse: bill.formData[cart.warehouseField] ?? "",
  warehouseDis: bill.formDataDis[cart.warehouseField] ?? "",
  needChooseWare: bill.needChooseWare ? 1 : 0,
  saleId: bill.saleId,
});

/** A bill, or a count, whose usual warehouse is looked for. */
export type Placed = LoadedHead & Pick<Bill, "isPlaced" | "placing"> & Partial<Pick<Bill, "isTypeOpen">>;

/** Not while it loads, nor once it was saved or left. */
export const canChange = ({ state, isSaved, isLeft }: LoadedHead) => state === "ready" && !isSaved && !isLeft;

/** Whether there is a bill to put something into: one that is on its way is waited for. */
export async function isThere(bill: LoadedHead): Promise<boolean> {
  await until(() => bill.state !== "loading" || bill.isLeft);
  return canChange(bill);
}

/** Goods are chosen for a warehouse and priced by the sale type, so both come first, however slow the network is. */
export async function isPlaced(bill: Placed, field: Cart["warehouseField"]): Promise<boolean> {
  if (!(await isThere(bill))) return false;
  const isNowhere = !bill.formData[field] && !bill.isPlaced;
  if (isNowhere || bill.isTypeOpen) {
    _loading("加载中...");
    if (isNowhere) await bill.placing;
    await until(() => !bill.isTypeOpen);
    _hideLoading();
  }
  return canChange(bill);
}

/** Whether a chooser of goods opens; the user may have gone on meanwhile. A save that waits for this ends. */
export async function mayChoose(bill: Placed, field: Cart["warehouseField"] = "warehouse"): Promise<boolean> {
  const placed = isPlaced(bill, field);
  holdSaves(
    placed.then(() => false),
    bill.screen,
  );
  return (await placed) && stack.top() === bill.screen;
}

/** Why nothing can be put on a transfer yet; undefined when it can, and on all other bills. */
export function transferFault({ kind, formData }: Pick<Bill, "kind" | "formData">): string | undefined {
  if (!billFacts(kind).isTransfer) return undefined;
  const { warehouse, towarehouse } = formData;
  if (!warehouse) return "请先选择出库仓库";
  if (!towarehouse) return "请先选择入库仓库";
  return String(warehouse) === String(towarehouse) ? "出入库不能相同" : undefined;
}

export async function goodsChooseCommon(bill: Bill, saleType?: () => string, keyword = "", cart: Cart = bill) {
  if (!(await mayChoose(bill, cart.warehouseField))) return;
  const fault = transferFault(bill);
  if (fault) return _err(fault);
  if (handOver("isPackdisSource", cart.isPackdisSource))
    toGoodsChoose({ ...goodsQuery(bill, saleType?.(), cart), keyword });
}
export async function aiCommon(bill: Bill, saleType?: () => string) {
  if (!(await mayChoose(bill))) return;
  if (handOver("isPackdisSource", ""))
    toAiChoose(goodsQuery(bill, saleType?.()), String(bill.formData.new_token ?? ""));
}

export async function warehouseChooseCommon(bill: Bill, isDb: 1 | "" = "", isOut: 1 | "" = "") {
  const question = "切换仓库将更新所有已选择商品对应仓库，确定切换吗？";
  if (!bill.chooseGoodsList.length || (await _cfm(question))) toWarehouseChoose("", isDb, isOut);
}
export const towarehouseChooseCommon = (isDb: 1 | "" = "") => toToWarehouseChoose("", isDb);
