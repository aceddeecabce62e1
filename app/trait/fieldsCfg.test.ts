/*
 * Checks how `fieldsReader` finds an entry and what visibility, caption and placeholder it makes
 * of it.
 */
import type { FieldCfg } from "@contract/replies/company";
import { expect, test } from "vitest";
import { fieldsReader } from "./fieldsCfg";

/**
 * Two entries share the label 备注: found by label, the later one wins, hence 留言.
 */
const list: FieldCfg[] = [
  { field: "salesman", label: "业务员", labelRet: "导购", show: 0, mustShow: 0 },
  { field: "customer", label: "客户", labelRet: null, show: 0, mustShow: 1 },
  { field: "old", label: "备注", labelRet: "说明", show: 1, mustShow: 0 },
  { field: "older", label: "备注", labelRet: "留言", show: 1, mustShow: 0 },
];

// "customer" has show 0 and mustShow 1: "purchase" shows it, "sale" ignores mustShow and hides it.
// "data" is no field in the list and is found by its label.
test.each([
  ["sale", "salesman", "业务员", { shown: false, label: "导购", place: "请输入导购" }],
  ["purchase", "salesman", "业务员", { shown: false, label: "导购", place: "导购" }],
  ["sale", "customer", "客户", { shown: false, label: "客户", place: "请输入客户" }],
  ["purchase", "customer", "客户", { shown: true, label: "客户", place: "客户" }],
  ["sale", "data", "备注", { shown: true, label: "留言", place: "请输入留言" }],
  ["sale", "unknown", "单号", { shown: true, label: "单号", place: "请输入单号" }],
] as const)("%s asks about %s", (module, field, label, { shown, label: caption, place }) => {
  const reader = fieldsReader(module, list);
  expect(reader.getFieldShow(field, label)).toBe(shown);
  expect(reader.getFieldLabel(field, label)).toBe(caption);
  expect(reader.getFieldPlaceholder(field, label)).toBe(place);
});
