import { basics, defineKind, recordSorting } from "@/components/record/kind";

export const account = defineKind({
  record: "account",
  module: "account",
  title: "结算账户",
  editor: "/pagesSale/account/account",
  rights: basics,
  keywordPlace: "名称、简拼、编号、备注",
  sortOptions: recordSorting,
  stops: true,
  sections: [
    {
      title: "基本信息",
      fields: [
        { field: "name", label: "名称", required: true },
        { field: "number", label: "编号" },
        { field: "initial", label: "期初余额", entry: "amount" },
        { field: "createtime", label: "开账时间", entry: "date", placeholder: "请选择开账时间" },
      ],
    },
  ],
  remark: true,
  rules: { name: "请输入名称" },
});
