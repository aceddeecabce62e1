/*
 * Defines the plain kinds that need no more than a name, a code and a remark, and the rights that
 * guard changes to simple records.
 */
import { own, remark, text, type RecordKind } from "./kind";

/**
 * Shared with the class trees, so a change here reaches them too.
 */
export const auxiliaryRights = { add: "auxiliary_add", edit: "auxiliary_edit", del: "auxiliary_del" } as const;

export const basicsRights = { add: "basics_add", edit: "basics_edit", del: "basics_del" } as const;

/** A plain list of names with codes. */
export const dictionaryKind = <Module extends "unit" | "brand">(table: Module, title: string) =>
  ({
    table,
    title,
    rights: auxiliaryRights,
    fields: { name: text, number: text, data: remark },
    search: ["number", "data"],
    row: own("id", "name", "number"),
  }) satisfies RecordKind<"unit" | "brand">;
