/*
 * Builds the lists of entries for the home page, in which an entry is a tile with the right it
 * needs and the screen it belongs to. shortcuts and guide are functions because their names depend
 * on the words passed in, while simpleEntries is built once on loading. The lists themselves are
 * unfiltered; offered cuts them down to what the user may open.
 */
import { deedOf } from "@contract/bills";
import type { RightCode } from "@contract/rights";
import { tileOf, type Tile } from "@/components/tile-grid/tile";
import type { Address } from "@/config/pages";
import { checkRoot } from "@/trait";

interface Entry extends Tile {
  root: RightCode;
  page: Address;
}
/**
 * The picture follows from the address and not from the name, so "快速销售" and "销售" both carry the
 * sale icon.
 */
const entry = (name: string, root: RightCode, page: Address): Entry => ({ ...tileOf(name, page), root, page });
/**
 * Rights are asked on each call and not on loading, so a list filtered earlier does not follow a
 * later change of rights. The order of the entries stays.
 */
export const offered = (entries: readonly Entry[]) => entries.filter(({ root }) => checkRoot(root));

export interface Words {
  sale: string;
  purchase: string;
}

/**
 * With "出库" as the word for sales, the first entry reads "出库开单".
 */
export const shortcuts = ({ sale, purchase }: Words): Entry[] => [
  entry(`${sale}开单`, "sale_add", "/pagesSale/sale/sale"),
  entry(`${purchase}开单`, "purchase_add", "/pagesRoom/purchase/purchase"),
  entry("录商品", "basics_add", "/pagesMain/goods/goods"),
  entry("查库存", "room_add", "/pagesRoom/room/lists"),
];

export const guide = ({ sale, purchase }: Words): Entry[] => [
  entry(sale, "sale_form", "/pagesSale/sale/lists"),
  entry(purchase, "purchase_form", "/pagesRoom/purchase/lists"),
  entry("库存查询", "room_add", "/pagesRoom/room/lists"),
  entry("商品", "basics_form", "/pagesMain/goods/lists"),
  entry(`${sale}退货`, "resale_form", "/pagesSale/reSale/lists"),
  entry("客户", "customer_form", "/pagesSale/customer/lists"),
  entry("应收欠款", "gather_form", "/pagesFinance/receivableArrears/lists"),
  entry("利润查询", "data_form", "/pagesAnalysis/profit/goodsLists"),
];

/** These keep their names, whatever the company calls its sales. */
export const simpleEntries: readonly Entry[] = [
  entry(deedOf("sor"), "sor_form", "/pagesOther/sor/lists"),
  entry("销售", "sale_form", "/pagesSale/sale/lists"),
  entry("销售退货", "resale_form", "/pagesSale/reSale/lists"),
  entry(deedOf("bor"), "bor_form", "/pagesOther/bor/lists"),
  entry("进货", "purchase_form", "/pagesRoom/purchase/lists"),
  entry("进货退货", "repurchase_form", "/pagesRoom/rePurchase/lists"),
  entry("快速销售", "sale_add", "/pagesSale/sale/sale"),
  entry("快速进货", "purchase_add", "/pagesRoom/purchase/purchase"),
  entry("库存查询", "room_add", "/pagesRoom/room/lists"),
  entry("商品", "basics_form", "/pagesMain/goods/lists"),
  entry("客户", "customer_form", "/pagesSale/customer/lists"),
  entry("看利润", "data_form", "/pagesAnalysis/profit/goodsLists"),
];
