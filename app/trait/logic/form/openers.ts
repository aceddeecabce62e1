import { toAiChoose, toGoodsChoose, toToWarehouseChoose, toWarehouseChoose } from "../../chooserJump";
import { _cfm } from "../../feedback";
import { personOf, type Bill } from "./bill";

const goodsQuery = (bill: Bill, saleType: string) => ({
  chooseModule: bill.curModule,
  person: personOf(bill),
  saleType,
  warehouse: bill.formData.warehouse ?? "",
  warehouseDis: bill.formDataDis.warehouse ?? "",
  needChooseWare: bill.needChooseWare ? 1 : 0,
});

export const goodsChooseCommon = (bill: Bill, saleType = "", keyword = "") =>
  toGoodsChoose({ ...goodsQuery(bill, saleType), keyword });
export const aiCommon = (bill: Bill, saleType = "") =>
  toAiChoose(goodsQuery(bill, saleType), String(bill.formData.new_token ?? ""));

export async function warehouseChooseCommon(bill: Bill, isDb: 1 | "" = "", isOut: 1 | "" = "") {
  const question = "切换仓库将更新所有已选择商品对应仓库，确定切换吗？";
  if (!bill.chooseGoodsList.length || (await _cfm(question))) toWarehouseChoose("", isDb, isOut);
}
export const towarehouseChooseCommon = (isDb: 1 | "" = "") => toToWarehouseChoose("", isDb);
