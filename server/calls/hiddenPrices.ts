import { goodsBillKinds, priceSide } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import type { PriceSide } from "../../contract/codes";
import type { Rights } from "../../contract/rights";
import { holds } from "./rights";
import { hides, HIDDEN } from "./tells";
import type { User } from "./users";
import { withoutPrices } from "./version";

const billsWith = (side: PriceSide) =>
  goodsBillKinds
    .filter((kind) => priceSide(kind) === side)
    .flatMap((kind) => [billRight(kind, "add"), billRight(kind, "edit")]);

/** Forms that post a price back or build lines from it: who may use one of them needs the price whole. */
const priceForms: Record<"goods" | PriceSide, readonly Rights[]> = {
  goods: ["basics_add / basics_edit"],
  cost: billsWith("cost"),
  sale: billsWith("sale"),
};

/** `form` "goods" is the editor of goods; without it the bills of the price's own side count. */
export function seesPrice(user: User, side: PriceSide, form?: "goods") {
  return !hides(user, side) || priceForms[form ?? side].some((wanted) => holds(user, wanted));
}

/**
 * Writes plain prices, each with what it tells. For a `form` that posts them back or builds lines from them, the right
 * to use it is enough.
 */
export const priceShower =
  (user: User, isForm = true) =>
  (price: string, tells: PriceSide) =>
    (isForm ? seesPrice(user, tells) : !hides(user, tells)) ? price : HIDDEN;
export type PriceShower = ReturnType<typeof priceShower>;

/** Hides prices in what a form loads, at any depth, from who may not see them and cannot use such a form. */
export function coverPrices<T>(user: User, loaded: T, hidden: Record<PriceSide, string[]>, form?: "goods"): T {
  const sides = (["cost", "sale"] as const).filter((side) => !seesPrice(user, side, form));
  const names = new Set(sides.flatMap((side) => hidden[side]));
  const coverField = (name: string, inner: unknown) => {
    if (name === "version" && typeof inner === "number") return withoutPrices(inner);
    return names.has(name) && inner !== undefined ? HIDDEN : cover(inner);
  };
  const cover = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(cover);
    if (!value || typeof value !== "object") return value;
    return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, coverField(name, inner)]));
  };
  return names.size ? (cover(loaded) as T) : loaded;
}
