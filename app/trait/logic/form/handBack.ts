import { takeBack } from "../../handBacks";
import { openedFor, type Cart } from "./cart";
import { fillTax, insertCopy, removeLine, replaceLine } from "./lines";

/**
 * Applies what the chooser and the line editor hand back to the cart that opened them; the order decides where two
 * touch the same.
 */
export function takeLines(carts: readonly Cart[]) {
  const opened = openedFor();
  const cart = carts.find(({ isPackdisSource }) => isPackdisSource === opened) ?? carts[0]!;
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
