import { defineKind, recordSorting } from "@/components/record/kind";

export const unit = defineKind({
  record: "unit",
  module: "unit",
  title: "计量单位",
  editor: "/pagesBase/unit/unit",
  rights: { add: "auxiliary_add", edit: "auxiliary_edit", del: "auxiliary_del" },
  keywordPlace: "名称、简拼、编号、备注",
  sortOptions: recordSorting,
  modeSwitch: true,
  sections: [
    {
      title: "基本信息",
      fields: [
        { field: "name", label: "名称", required: true },
        { field: "number", label: "编号" },
      ],
    },
  ],
  remark: true,
  rules: { name: "请输入名称" },
});
