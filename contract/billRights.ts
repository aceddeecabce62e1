import { billFacts, type BillKind } from "./bills";
import type { Rights } from "./rights";

/** "form": its list, "open": one bill, "lines": the list of its lines; "exa" saves and approves in one. */
export type BillAction = "form" | "open" | "lines" | "add" | "edit" | "del" | "auditing" | "exa";

/** The right that an action on a kind of bill needs, for screens, paths and ledgers alike. */
export function billRight(kind: BillKind, action: BillAction): Rights {
  const { rightsPrefix: own, approvalPrefix } = billFacts(kind);
  if (!own) return "room_add"; // whoever sees the stock also counts it
  const approves = approvalPrefix ?? own;
  switch (action) {
    case "open":
      return `${own}_form / ${own}_add`; // who may only add re-opens the bill just saved
    case "lines":
      return `${own}_form + data_form`;
    case "auditing":
      return `${approves}_auditing`;
    case "exa":
      return `${approves}_edit + ${approves}_auditing`;
    default:
      return `${own}_${action}`;
  }
}
