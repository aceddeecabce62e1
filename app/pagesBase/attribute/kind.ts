/*
 * Defines the attribute record on the shared dictionary, overriding its names, title and editor
 * page.
 */
import { dictionary } from "@/components/record/dictionary";
import { defineKind } from "@/components/record/kind";

export const attribute = defineKind({
  ...dictionary,
  record: "attribute",
  module: "attribute",
  title: "属性",
  editor: "/pagesBase/attribute/attribute",
});
