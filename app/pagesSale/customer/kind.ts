import { defineKind } from "@/components/record/kind";
import { contactSection, financeSection, partner } from "@/components/record/partner";
import { getInfo, jump, toSalesmanChoose } from "@/trait";

const loadGrades = async () => (await getInfo("/customer_grade/all", {}, { loading: true }))?.info;

async function loadGradesAndAll() {
  const grades = await loadGrades();
  return grades && [{ id: "", name: "全部等级" }, ...grades];
}

const customerClass = {
  field: "class",
  label: "分类",
  entry: "choose",
  open: () => jump("nt", "/pagesBase/customerClass/lists", { pageType: "choose" }),
  key: "customerClassChooseRet",
} as const;

const salesman = {
  field: "salesman",
  label: "业务员",
  entry: "choose",
  open: toSalesmanChoose,
  key: "salesmanChooseRet",
  placeholder: "请选业务员",
} as const;

/** List and editor follow different settings on whether salesmen are shown. */
export const customer = (hasSalesman: () => boolean) =>
  defineKind({
    ...partner,
    record: "customer",
    module: "customer",
    title: "客户",
    editor: "/pagesSale/customer/customer",
    rights: { add: "customer_add", edit: "customer_edit", del: "customer_del" },
    filterFields: [
      { field: "name", label: "名称" },
      { ...customerClass, placeholder: "请选分类" },
      { field: "grade", label: "等级", entry: "sheet", load: loadGradesAndAll, placeholder: "请选等级" },
      { field: "number", label: "编号" },
      { field: "contacts", label: "联系人" },
      { field: "tel", label: "联系电话", entry: "tel" },
      { ...salesman, when: hasSalesman },
      { field: "data", label: "备注" },
    ],
    sections: [
      {
        title: "基本信息",
        fields: [
          { field: "name", label: "名称", required: true },
          { field: "number", label: "编号" },
          { ...customerClass, placeholder: "请选择分类" },
          { field: "grade", label: "等级", entry: "sheet", load: loadGrades, placeholder: "请选择等级" },
          { ...salesman, when: hasSalesman },
          { field: "begin_arrears", label: "期初欠款", entry: "amount" },
        ],
      },
      contactSection,
      financeSection,
      {
        title: "其他信息",
        fields: [
          { field: "birthday", label: "客户生日", entry: "date", placeholder: "请选择客户生日" },
          { field: "other", label: "社交账号" },
          { field: "email", label: "邮箱地址" },
        ],
      },
    ],
  });
