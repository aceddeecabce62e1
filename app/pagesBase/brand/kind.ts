/*
 * Defines the brand record on numberedDictionary, where attribute builds on the plain dictionary.
 */
import { numberedDictionary } from "@/components/record/dictionary";
import { defineKind } from "@/components/record/kind";

export const brand = defineKind({
  ...numberedDictionary,
  record: "brand",
  module: "brand",
  title: "品牌",
  editor: "/pagesBase/brand/brand",
});
