import type { BillLine } from "@contract/bills";
import { watch } from "vue";
import { seeHandBack } from "../../handBacks";
import { sumLines, takeLoaded, type Sums } from "./lines";

/** Which part of an assembly: the goods it uses up, or those it makes; "" on every other bill. */
export type PackdisPart = "" | "1" | "2";

/** Lines of goods with their totals and their warehouse. Every bill is one; an assembly has another for what it makes. */
export interface Cart {
  /** By which tax and price rules know the lines. */
  curModule: string;
  isPackdisSource: PackdisPart;
  /** Field of the bill with the warehouse that the goods leave or enter. */
  warehouseField: "warehouse" | "towarehouse";
  chooseGoodsList: BillLine[];
  totalNums: string | number;
  totalPrice: string | number;
}

export const newCart = (curModule: string, isPackdisSource: PackdisPart = ""): Cart => ({
  curModule,
  isPackdisSource,
  warehouseField: isPackdisSource === "2" ? "towarehouse" : "warehouse",
  chooseGoodsList: [],
  totalNums: 0,
  totalPrice: 0,
});

/** How the company's settings for sizes name the parts of an assembly. */
export const moduleSubs: Record<PackdisPart, string> = { "": "", 1: "packdis_source", 2: "packdis_to" };

/** For which cart the chooser or line editor works; known until the bill shows again, also after a reload. */
export const openedFor = (): PackdisPart => seeHandBack("isPackdisSource") ?? "";

/** Keeps the totals of a cart in step with its lines, and tells them to `onSums`. */
export function followLines(cart: Cart, onSums?: (sums: Sums) => void) {
  // What goods are worth knows no tax, though the lines of an assembly may.
  const sum = () => sumLines(cart.isPackdisSource ? "" : cart.curModule, cart.chooseGoodsList);
  let known = sum();

  watch(sum, (now) => {
    if (now.totalNums === known.totalNums && now.totalPrice === known.totalPrice) return;
    known = now;
    Object.assign(cart, now);
    if (cart.chooseGoodsList.length) onSums?.(now);
  });
  return {
    /** Puts saved lines there: all amounts stay as the server sent them. */
    load(lines: readonly BillLine[] | undefined, sums: Pick<Cart, "totalNums" | "totalPrice">) {
      Object.assign(cart, sums, { chooseGoodsList: takeLoaded(lines) });
      known = sum();
    },
  };
}
