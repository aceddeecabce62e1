/*
 * Declares number rules as a kind of record: the editor's address, the right to edit, and the
 * fields in two sections.
 */
import { defineKind } from "@/components/record/kind";

/**
 * The keys under rules match the required fields, prefix and len; a further required field needs
 * its message there too.
 */
export const numberRule = defineKind({
  record: "numberRule",
  module: "number_rule",
  title: "单号规则",
  editor: "/pagesAdvanced/numberRule/numberRule",
  rights: { edit: "senior_form" },
  keywordPlace: "",
  sortOptions: [],
  sections: [
    {
      title: "基本信息",
      fields: [
        { field: "name", label: "编号类型", readonly: true },
        { field: "prefix", label: "编号前缀", required: true },
        { field: "len", label: "编号位数", required: true, entry: "digit" },
      ],
    },
    {
      title: "规则",
      fields: [
        { field: "year", label: "年", entry: "switch" },
        { field: "month", label: "月", entry: "switch" },
        { field: "day", label: "日", entry: "switch" },
        { field: "rand", label: "随机", entry: "switch" },
      ],
    },
  ],
  rules: { prefix: "请输入编号前缀", len: "请输入编号位数" },
});
