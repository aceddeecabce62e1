import { billRight } from "../../contract/bills";
import type { Module } from "../calls/call";
import { idOf } from "../calls/fields";
import { findBill } from "./bill";
import type { GoodsBillKind } from "./kinds";
import { listBills } from "./list";
import { loadGoodsBill } from "./load";
import { billVerbs } from "./verbs";

/** The paths that all kinds of goods bill have. */
export function goodsBillVerbs(kind: GoodsBillKind) {
  return {
    ...billVerbs(kind),
    getInfo: {
      right: billRight(kind, "open"),
      run(call) {
        const { id, number } = call.fields;
        return { info: loadGoodsBill(call.db, findBill(call, kind, { id: idOf({ id }), number })) };
      },
    },
    lists: { right: billRight(kind, "form"), read: (call) => listBills(call, kind) },
  } satisfies Module;
}
