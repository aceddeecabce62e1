/*
 * Defines income and expense types as one kind of record, told apart by a code that also filters
 * the list.
 */
import { dictionary } from "@/components/record/dictionary";
import { defineKind } from "@/components/record/kind";

/** "g" is income, everything else expense. */
const isIncome = (type = "p") => type === "g";
/**
 * Without a type the default "p" applies, giving 2.
 */
export const codeOf = (type?: string) => (isIncome(type) ? 1 : 2);

export const gpType = (type?: string) =>
  defineKind({
    ...dictionary,
    record: "gpType",
    module: "gp_type",
    title: isIncome(type) ? "收入类型" : "支出类型",
    editor: "/pagesBase/gpType/gpType",
    rights: {},
    filters: () => ({ type: codeOf(type) }),
  });
