/*
 * Defines the store record: its rights, search hint, sorting, and a form in two sections, basic
 * and further details. Only the name is required, and the rule at the end holds the message for
 * it, so the two should change together.
 */
import { basics, defineKind, recordSorting } from "@/components/record/kind";

export const merchant = defineKind({
  record: "merchant",
  module: "merchant",
  title: "门店",
  editor: "/pagesBase/merchant/merchant",
  rights: basics,
  keywordPlace: "名称、简拼、编号、联系人、联系电话、备注",
  sortOptions: recordSorting,
  sections: [
    {
      title: "基本信息",
      fields: [
        { field: "name", label: "名称", required: true },
        { field: "number", label: "编号" },
        { field: "contacts", label: "联系人" },
        { field: "tel", label: "联系电话", entry: "tel" },
        { field: "add", label: "地址", entry: "textarea" },
      ],
    },
    {
      title: "更多信息",
      fields: [
        { field: "bank", label: "开户银行" },
        { field: "account", label: "对公账户" },
        { field: "tax", label: "税号" },
      ],
    },
  ],
  remark: true,
  rules: { name: "请输入名称" },
});
