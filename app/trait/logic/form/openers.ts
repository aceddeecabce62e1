import { toAiChoose, toGoodsChoose, toToWarehouseChoose, toWarehouseChoose } from "../../chooserJump";
import { _cfm } from "../../feedback";
import type { Bill } from "./bill";

interface GoodsOptions {
  /** Code by which the chooser knows the bill. */
  chooseModule: string;
  person?: string | number;
  saleType?: string;
}

const goodsQuery = (bill: Bill, { chooseModule, person = "", saleType = "" }: GoodsOptions) => ({
  chooseModule,
  person,
  saleType,
  warehouse: bill.formData.warehouse ?? "",
  warehouseDis: bill.formDataDis.warehouse ?? "",
  needChooseWare: bill.needChooseWare ? 1 : 0,
});

export const goodsChooseCommon = (bill: Bill, options: GoodsOptions, keyword = "") =>
  toGoodsChoose({ ...goodsQuery(bill, options), keyword });
export const aiCommon = (bill: Bill, options: GoodsOptions) =>
  toAiChoose(goodsQuery(bill, options), String(bill.formData.new_token ?? ""));

export async function warehouseChooseCommon(bill: Bill, isDb: 1 | "" = "", isOut: 1 | "" = "") {
  const question = "切换仓库将更新所有已选择商品对应仓库，确定切换吗？";
  if (!bill.chooseGoodsList.length || (await _cfm(question))) toWarehouseChoose("", isDb, isOut);
}
export const towarehouseChooseCommon = (isDb: 1 | "" = "") => toToWarehouseChoose("", isDb);
