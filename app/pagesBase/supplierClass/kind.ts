/*
 * Describes supplier classes to the shared class list: their names, title and two pages.
 */
import { defineClassKind } from "@/components/class-list/kind";

export const supplierClass = defineClassKind({
  record: "supplierClass",
  module: "supplier_class",
  title: "供应商分类",
  lists: "/pagesBase/supplierClass/lists",
  editor: "/pagesBase/supplierClass/supplierClass",
});
