/*
 * Defines salesmen on the shared dictionary, with adding tied to senior_add and only the first two
 * sort options offered.
 */
import { dictionary } from "@/components/record/dictionary";
import { defineKind, recordSorting } from "@/components/record/kind";

export const salesman = defineKind({
  ...dictionary,
  record: "salesman",
  module: "salesman",
  title: "业务员",
  editor: "/pagesBase/salesman/salesman",
  rights: { add: "senior_add" },
  keywordPlace: "名称、简拼、备注",
  sortOptions: recordSorting.slice(0, 2),
  stops: true,
});
