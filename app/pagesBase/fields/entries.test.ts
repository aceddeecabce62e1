/*
 * Checks the round trip of a field setting through toEntry and toCfg: which caption wins, and that
 * a field which must be shown stays shown.
 */
import { expect, test } from "vitest";
import { toCfg, toEntry } from "./entries";

const salesman = { field: "salesman", label: "业务员", labelRet: "导购", show: 0, mustShow: 0 };

test.each([
  ["as it came", salesman, {}, { field: "salesman", label: "导购", show: 0, mustShow: 0 }],
  [
    "emptied and shown",
    salesman,
    { caption: "", showBool: true },
    { field: "salesman", label: "业务员", show: 1, mustShow: 0 },
  ],
  [
    "that must be shown",
    { field: "customer", label: "客户", labelRet: null, show: 1, mustShow: 1 },
    { showBool: false },
    { field: "customer", label: "客户", mustShow: 1, show: 1 },
  ],
])("a field %s", (_, cfg, changes, saved) => {
  // The changes are spread last, so they override what toEntry read.
  expect(toCfg({ ...toEntry(cfg), ...changes })).toEqual(saved);
});
