/*
 * Maps the server path of a list to the action that its empty view offers. Entries for bill kinds
 * are built from `billFacts`, leaving out kinds with a plain empty list; four other lists are
 * named by hand and go through `toEditor`.
 */
import { allBillKinds, billFacts } from "@contract/bills";
import type { RightCode } from "@contract/rights";
import type { Address } from "@/config/pages";
import { checkRoot } from "@/trait/auth";
import { _errRoot } from "@/trait/feedback";
import { toAddCommon } from "@/trait/logic/form/billList";
import { jump } from "@/trait/navigation";

/**
 * The right is checked when the action runs, not when the table is built at import.
 */
const toEditor = (page: Address, root: RightCode) => () => {
  if (checkRoot(root)) jump("nt", page);
  else _errRoot();
};

/** What the empty view of a list offers: to add the first record. */
export const addFirst: Record<string, () => void> = {
  ...Object.fromEntries(
    allBillKinds
      .filter((kind) => !billFacts(kind).hasPlainEmptyList)
      .map((kind) => [`/${billFacts(kind).serverModule}/lists`, () => toAddCommon(kind)]),
  ),
  "/customer/lists": toEditor("/pagesSale/customer/customer", "customer_add"),
  "/warehouse/lists": toEditor("/pagesSale/warehouse/warehouse", "basics_add"),
  "/supplier/lists": toEditor("/pagesRoom/supplier/supplier", "basics_add"),
  "/account/lists": toEditor("/pagesSale/account/account", "basics_add"),
};
