import { debtFields } from "../../contract/debts";
import type { Partner } from "../books/openItems";

/** By which right debts are seen, and how their replies call alike things. */
export const sides = {
  customer: { right: "gather_form", ...debtFields.customer },
  supplier: { right: "payment_form", ...debtFields.supplier },
} as const satisfies Record<Partner, object>;
