/*
 * Defines customer classes through defineClassKind, which takes a list page beside the editor.
 */
import { defineClassKind } from "@/components/class-list/kind";

export const customerClass = defineClassKind({
  record: "customerClass",
  module: "customer_class",
  title: "客户分类",
  lists: "/pagesBase/customerClass/lists",
  editor: "/pagesBase/customerClass/customerClass",
});
