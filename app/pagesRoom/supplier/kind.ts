import { basics, defineKind } from "@/components/record/kind";
import { contactSection, financeSection, partner } from "@/components/record/partner";
import { jump } from "@/trait";

const supplierClass = {
  field: "class",
  label: "分类",
  entry: "choose",
  open: () => jump("nt", "/pagesBase/supplierClass/lists", { pageType: "choose" }),
  key: "supplierClassChooseRet",
} as const;

export const supplier = defineKind({
  ...partner,
  record: "supplier",
  module: "supplier",
  title: "供应商",
  editor: "/pagesRoom/supplier/supplier",
  rights: basics,
  filterFields: [
    { field: "name", label: "名称" },
    { ...supplierClass, placeholder: "请选分类" },
    { field: "number", label: "编号" },
    { field: "contacts", label: "联系人" },
    { field: "tel", label: "联系电话", entry: "tel" },
    { field: "data", label: "备注" },
  ],
  sections: [
    {
      title: "基本信息",
      fields: [
        { field: "name", label: "名称", required: true },
        { field: "number", label: "编号" },
        { ...supplierClass, placeholder: "请选择分类" },
        { field: "begin_arrears", label: "期初欠款", entry: "amount" },
      ],
    },
    contactSection,
    financeSection,
    {
      title: "其他信息",
      fields: [
        { field: "other", label: "社交账号" },
        { field: "email", label: "邮箱地址" },
      ],
    },
  ],
});
