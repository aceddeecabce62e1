import { basics, defineKind, recordSorting } from "@/components/record/kind";

export const warehouse = defineKind({
  record: "warehouse",
  module: "warehouse",
  title: "仓库",
  editor: "/pagesSale/warehouse/warehouse",
  rights: basics,
  keywordPlace: "名称、简拼、编号、联系人、联系电话、备注",
  sortOptions: recordSorting,
  stops: true,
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
  ],
  remark: true,
  rules: { name: "请输入名称" },
});
