import type { BillLine } from "@contract/bills";
import { watch } from "vue";
import { cutSums, sumLines, type Sums } from "./lines";

/** Lines of goods with their totals; an assembly has two of them. */
export interface Cart {
  /** By which tax and price rules know the lines. */
  curModule: string;
  chooseGoodsList: BillLine[];
  totalNums: string | number;
  totalPrice: string | number;
}

/**
 * Keeps the totals of a cart in step with its lines, and tells `onSums` the exact ones.
 * Lines that a load puts there leave all amounts as the server sent them: it calls `settle` after its own writes.
 */
export function followLines(cart: Cart, onSums?: (sums: Sums) => void) {
  const sum = () => sumLines(cart.curModule, cart.chooseGoodsList);
  let known = sum();

  function follow() {
    const now = sum();
    if (now.totalNums === known.totalNums && now.totalPrice === known.totalPrice) return;
    known = now;
    Object.assign(cart, cutSums(now));
    if (cart.chooseGoodsList.length) onSums?.(now);
  }
  watch(sum, follow);
  return { follow, settle: () => void (known = sum()) };
}
