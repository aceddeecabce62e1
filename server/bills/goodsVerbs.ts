import { billRight } from "../../contract/bills";
import type { Module } from "../calls/call";
import { idOf } from "../calls/fields";
import { findBill } from "./bill";
import type { GoodsBillKind } from "./kinds";
import { billFile } from "../papers/files";
import { listBills } from "./list";
import { loadGoodsBill } from "./load";
import { isShared, publicView, shareStrOf } from "./publicView";
import { billVerbs } from "./verbs";

/** The paths that all kinds of goods bill have. */
export function goodsBillVerbs(kind: GoodsBillKind) {
  return {
    ...billVerbs(kind),
    getInfo: {
      right: billRight(kind, "open"),
      run(call) {
        const { id, number } = call.fields;
        const bill = findBill(call, kind, { id: idOf({ id }), number });
        return { info: { ...loadGoodsBill(call.db, bill), shareStr: shareStrOf(call, bill) } };
      },
    },
    getPdf: billFile(kind),
    ...(isShared(kind) && publicView(kind)),
    lists: { right: billRight(kind, "form"), read: (call) => listBills(call, kind) },
  } satisfies Module;
}
