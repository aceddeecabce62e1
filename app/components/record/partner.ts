/*
 * Plain data to build record kinds from. The sections spell their field names as literal types, so
 * that `defineKind` can check them against what the module's getInfo reply holds.
 */
import { recordSorting, type RecordKind, type Section } from "./kind";

/** What customers and suppliers have in common. */
export const partner = {
  keywordPlace: "名称、简拼、编号、联系人、联系电话、备注",
  sortOptions: recordSorting,
  stops: true,
  remark: true,
  rules: { name: "请输入名称" },
} satisfies Partial<RecordKind>;

/**
 * `add` is the address here, not the right of that name in a kind.
 */
export const contactSection: Section<"contacts" | "tel" | "add"> = {
  title: "联系信息",
  fields: [
    { field: "contacts", label: "联系人" },
    { field: "tel", label: "联系电话", entry: "tel" },
    { field: "add", label: "地址", entry: "textarea" },
  ],
};

export const financeSection: Section<"bank" | "account" | "tax"> = {
  title: "财务信息",
  fields: [
    { field: "bank", label: "开户银行" },
    { field: "account", label: "银行账号" },
    { field: "tax", label: "税号" },
  ],
};
