import { takeBack } from "../../handBacks";
import type { Cart } from "./cart";
import { fillTax, insertCopy, removeLine, replaceLine } from "./lines";

/** Applies what the chooser and the line editor hand back to a cart; the order decides where two touch the same. */
export function takeLines(cart: Cart) {
  const goods = takeBack("goodsChooseRet");
  if (goods) cart.chooseGoodsList = [...cart.chooseGoodsList, ...fillTax(cart.curModule, goods)];
  const edited = takeBack("cartEditDataRet");
  if (edited) cart.chooseGoodsList = replaceLine(cart.chooseGoodsList, edited);
  const copied = takeBack("cartCopyDataRet");
  if (copied) cart.chooseGoodsList = insertCopy(cart.chooseGoodsList, copied);
  const deleted = takeBack("cartDel");
  if (deleted) cart.chooseGoodsList = removeLine(cart.chooseGoodsList, deleted);
  takeBack("isPackdisSource");
}
