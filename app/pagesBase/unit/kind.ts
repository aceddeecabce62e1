/*
 * Defines units on top of the shared dictionary settings, which are spread first so that the
 * unit's own entries win.
 */
import { numberedDictionary } from "@/components/record/dictionary";
import { defineKind } from "@/components/record/kind";

export const unit = defineKind({
  ...numberedDictionary,
  record: "unit",
  module: "unit",
  title: "计量单位",
  editor: "/pagesBase/unit/unit",
});
