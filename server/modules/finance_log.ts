/*
 * Lists the open items of customers or suppliers for the module that asks. The module field picks
 * a source, which settles the side of the trade, the right demanded and whether advances or the
 * other open items are wanted. The conditions then leave out closed items, partners not granted,
 * the bill in hand and bills the caller may not see. What remains goes through showItem, with
 * amounts told as the caller may see them.
 */
import type { Partner } from "../../contract/bills";
import { among } from "../books/codes";
import { advanceTypes, openItemsSql, type OpenItem } from "../books/openItems";
import type { Answers, Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { joined, list } from "../calls/lists";
import { granted } from "../calls/grants";
import { tellers } from "../calls/tells";
import { seesBill, visible } from "../bills/bill";
import { showItem } from "../bills/loadMoney";
import { contains } from "../records/kind";
import { Refusal } from "../refusal";

/**
 * One way of asking for open items; right is only the stem to which lists adds _add and _edit.
 */
interface Source {
  partner: Partner;
  /** Advances, or what bills left open. */
  isAdvance?: true;
  right: "gather" | "payment" | "writeoff";
}

const sources: Record<string, Source> = {
  gather: { partner: "customer", right: "gather" },
  payment: { partner: "supplier", right: "payment" },
  hx_ygs: { partner: "customer", right: "writeoff" },
  hx_yus: { partner: "customer", isAdvance: true, right: "writeoff" },
  hx_ygf: { partner: "supplier", right: "writeoff" },
  hx_yuf: { partner: "supplier", isAdvance: true, right: "writeoff" },
};

function sourceOf({ fields }: Call): Source {
  const { module = "" } = fields;
  // Own keys only: a module called "constructor" would otherwise find an inherited member and pass
  // for a source.
  const source = Object.hasOwn(sources, module) && sources[module];
  if (!source) throw new Refusal("单据类型不存在");
  return source;
}

export default {
  lists: {
    right(call) {
      const { right } = sourceOf(call);
      // For hx_yuf this gives "writeoff_add / writeoff_edit".
      return `${right}_add / ${right}_edit`;
    },
    read(call) {
      const { db, user } = call;
      const { partner, isAdvance } = sourceOf(call);
      const { money } = tellers(call);
      const { where: seen, values } = joined(visible(call));
      const bill = idOf(call.fields, "bill");
      // The bill in hand counts only if the caller may see it. These two values and the flag given
      // to openItemsSql depend on the same array, so the SQL and its values change together.
      const changed = bill && seesBill(call)(bill) ? [bill, bill] : [];
      // Items with a negative id skip the look-up in bill; the others must be among the bills the
      // caller sees.
      return list(
        call,
        {
          columns: "id, party, type, module, number, time, amount, decimal(open) AS open",
          from: openItemsSql(partner, changed.length > 0),
          joins: changed,
          where: [
            ["open <> 0"],
            [`${isAdvance ? "" : "NOT "}${among("type", advanceTypes)}`],
            granted(db, user, partner, "party"),
            !!bill && ["id <> ?", bill],
            seen && [`id < 0 OR id IN (SELECT id FROM bill ${seen})`, ...values],
          ],
          filters: {
            [partner]: "party = ?",
            number: contains("number"),
            user: "user = ?",
            keyword: contains("number"),
          },
          time: "time",
          sort: { free: { time: "time", number: "number", surplus: "open" } },
          order: "time DESC, id DESC",
        },
        (item: OpenItem) => showItem(item, (amount) => money(amount, "free")),
      );
    },
  },
} satisfies Answers<"finance_log">;
