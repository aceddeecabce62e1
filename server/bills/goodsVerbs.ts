import { priceSide, type GoodsBillKind } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import type { Call, Module } from "../calls/call";
import { idOf } from "../calls/fields";
import { coverPrices, seesPrice } from "../calls/hiddenPrices";
import { findBill } from "./bill";
import { billFile } from "../papers/files";
import { listBills } from "./list";
import { loadGoodsBill } from "./load";
import { shareStrOf } from "./publicView";
import { billVerbs } from "./verbs";

/** Of the head and of the lines. */
const amounts = [
  "price",
  "discountprice",
  "total",
  "tax",
  "tax_price",
  "tax_total",
  "tax_discountprice",
  "totalPrice",
  "totalPrice1",
  "discount",
  "cost",
  "actual",
  "total_sum",
  "money",
  "balance",
  "other_cost",
];

/** A loaded bill as its reader may see it. */
function coverBill<T extends ReturnType<typeof loadGoodsBill>>({ user }: Call, kind: GoodsBillKind, loaded: T): T {
  const side = priceSide(kind);
  if (seesPrice(user, side)) return loaded;
  const names = kind === "bor" ? amounts : [...amounts, "deposit", "depositSup", "depositFree"];
  const covered = coverPrices(user, loaded, { cost: [], sale: [], [side]: names });
  return { ...covered, class: { ...covered.class, other_costJson: "" } };
}

/** The paths that all kinds of goods bill have. */
export function goodsBillVerbs(kind: GoodsBillKind) {
  return {
    ...billVerbs(kind),
    getInfo: {
      right: billRight(kind, "open"),
      run(call) {
        const { id, number } = call.fields;
        const bill = findBill(call, kind, { id: idOf({ id }), number });
        const info = { ...loadGoodsBill(call.db, bill), shareStr: shareStrOf(call, bill) };
        return { info: coverBill(call, kind, info) };
      },
    },
    getPdf: billFile(kind),
    lists: { right: billRight(kind, "form"), read: (call) => listBills(call, kind) },
  } satisfies Module;
}
