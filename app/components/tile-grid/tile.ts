/*
 * Gives a tile its icon and area by looking up the address of the screen it leads to. The table is
 * keyed by known addresses, so a mistyped one fails the type check, but it is partial: a screen
 * may be missing from it. tileOf joins the picture it finds, or a general one, with the name its
 * caller chose, so one screen looks the same under different names.
 */
import type { Address } from "@/config/pages";
import type { IconName } from "../app-icon/icons";

type Area = "sale" | "buy" | "stock" | "money";

/** The picture of a screen, wherever it is offered as a tile. */
const pictures: Partial<Record<Address, readonly [icon: IconName, area: Area]>> = {
  "/pagesOther/sor/lists": ["order", "sale"],
  "/pagesSale/sale/lists": ["sale", "sale"],
  "/pagesSale/sale/sale": ["sale", "sale"],
  "/pagesSale/reSale/lists": ["saleReturn", "sale"],
  "/pagesMain/goods/lists": ["goods", "sale"],
  "/pagesMain/goods/goods": ["goods", "sale"],
  "/pagesSale/customer/lists": ["customer", "sale"],
  "/pagesSale/store/lists": ["stored", "sale"],
  "/pagesOther/bor/lists": ["order", "buy"],
  "/pagesRoom/purchase/lists": ["buy", "buy"],
  "/pagesRoom/purchase/purchase": ["buy", "buy"],
  "/pagesRoom/rePurchase/lists": ["buyReturn", "buy"],
  "/pagesRoom/supplier/lists": ["supplier", "buy"],
  "/pagesRoom/room/lists": ["stockQuery", "stock"],
  "/pagesOther/roomCheck/lists": ["stocktaking", "stock"],
  "/pagesOther/allocation/lists": ["transfer", "stock"],
  "/pagesOther/packdis/lists": ["assembly", "stock"],
  "/pagesRoom/otPurchase/lists": ["stockIn", "stock"],
  "/pagesRoom/otSale/lists": ["stockOut", "stock"],
  "/pagesFinance/receivableArrears/lists": ["arrears", "money"],
  "/pagesFinance/gather/lists": ["receive", "money"],
  "/pagesFinance/payArrears/lists": ["arrears", "money"],
  "/pagesFinance/payment/lists": ["pay", "money"],
  "/pagesOther/otGather/lists": ["income", "money"],
  "/pagesOther/otPayment/lists": ["expense", "money"],
  "/pagesRoom/roomWarning/lists": ["stockWarning", "stock"],
  "/pagesRoom/batch/lists": ["batch", "stock"],
  "/pagesRoom/roomExpire/lists": ["expiry", "stock"],
  "/pagesRoom/serial/track": ["serial", "stock"],
  "/pagesAnalysis/profit/goodsLists": ["analysis", "money"],
};

export interface Tile {
  name: string;
  icon: IconName;
  area?: Area;
}

export function tileOf(name: string, page: string): Tile {
  // Asking for an own key keeps inherited names such as "toString" from passing as pictures. An
  // address outside the table makes the left side false, and the tile gets "details" in the "sale"
  // area; "/pagesRoom/serial/track" gets "serial" in "stock".
  const [icon, area] = (Object.hasOwn(pictures, page) && pictures[page as Address]) || (["details", "sale"] as const);
  return { name, icon, area };
}
