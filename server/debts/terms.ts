import type { Partner } from "../../contract/bills";
import { debtFields } from "../../contract/debts";

/** By which right debts are seen, and how their replies call alike things. */
export const debtTerms = {
  customer: { right: "gather_form", ...debtFields.customer },
  supplier: { right: "payment_form", ...debtFields.supplier },
} as const satisfies Record<Partner, object>;
