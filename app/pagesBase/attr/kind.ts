import { dictionary } from "@/components/record/dictionary";
import { defineKind } from "@/components/record/kind";

/** Values of one attribute. */
export const attr = defineKind({
  ...dictionary,
  record: "attr",
  module: "attr",
  title: "子属性",
  editor: "/pagesBase/attr/attr",
  keywordPlace: "名称",
  remark: undefined,
});
