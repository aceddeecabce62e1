/*
 * Joins the shared dictionary defaults with what a tree of goods, customer or supplier classes
 * states itself.
 */
import type { Records } from "@contract/replies/records";
import type { Address } from "@/config/pages";
import type { PickedRecord } from "@/trait/handBacks";
import { dictionary } from "../record/dictionary";
import type { RecordKind } from "../record/kind";

type ClassModule = "goods_class" | "customer_class" | "supplier_class";

/** A tree of classes, shown one level at a time. */
export interface ClassKind extends RecordKind<ClassModule, keyof Records[ClassModule]> {
  record: PickedRecord;
  lists: Address;
}

/**
 * Later entries win: `own` overrides `dictionary`, and `modeSwitch` is on whatever the dictionary
 * says.
 */
export const defineClassKind = (
  own: Pick<ClassKind, "record" | "module" | "title" | "lists" | "editor">,
): ClassKind => ({ ...dictionary, ...own, modeSwitch: true });
