import { toAiChoose, toGoodsChoose, toToWarehouseChoose, toWarehouseChoose } from "../../chooserJump";
import { stack } from "@/platform/screens";
import { _cfm, _hideLoading, _loading } from "../../feedback";
import { personOf, type Bill } from "./bill";

const goodsQuery = (bill: Bill, saleType: string) => ({
  chooseModule: bill.curModule,
  person: personOf(bill),
  saleType,
  warehouse: bill.formData.warehouse ?? "",
  warehouseDis: bill.formDataDis.warehouse ?? "",
  needChooseWare: bill.needChooseWare ? 1 : 0,
});

/** Not while it loads, nor once it was saved or left. */
export const canChange = ({ state, isSaved, isLeft }: Bill) => state === "ready" && !isSaved && !isLeft;

/**
 * Goods are chosen for a warehouse, so its look-up comes first, however slow the network is.
 * false when there is no bill to put them into, or the user has gone on meanwhile.
 */
export async function isPlaced(bill: Bill): Promise<boolean> {
  if (bill.state === "ready" && !bill.formData.warehouse && !bill.isPlaced) {
    _loading("加载中...");
    await bill.placing;
    _hideLoading();
    if (stack.top() !== bill.screen) return false;
  }
  return canChange(bill);
}

export async function goodsChooseCommon(bill: Bill, saleType = "", keyword = "") {
  if (await isPlaced(bill)) toGoodsChoose({ ...goodsQuery(bill, saleType), keyword });
}
export async function aiCommon(bill: Bill, saleType = "") {
  if (await isPlaced(bill)) toAiChoose(goodsQuery(bill, saleType), String(bill.formData.new_token ?? ""));
}

export async function warehouseChooseCommon(bill: Bill, isDb: 1 | "" = "", isOut: 1 | "" = "") {
  const question = "切换仓库将更新所有已选择商品对应仓库，确定切换吗？";
  if (!bill.chooseGoodsList.length || (await _cfm(question))) toWarehouseChoose("", isDb, isOut);
}
export const towarehouseChooseCommon = (isDb: 1 | "" = "") => toToWarehouseChoose("", isDb);
