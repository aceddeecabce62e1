import type { RecordName } from "@/trait/handBacks";
import type { Named } from "@contract/named";
import type { Replies } from "@contract/replies";
import type { RecordModule } from "@contract/replies/records";
import type { RightCode } from "@contract/rights";
import type { Address } from "@/config/pages";
import type { QueryValues } from "@/platform/screens";
import { checkRoot } from "@/trait/auth";
import { _errRoot } from "@/trait/feedback";
import type { Rules } from "@/trait/formSubmit";
import type { Field } from "../form-field/field";
import type { Filters, SortOption } from "../list-screen/list";

export type RecordRow = Named & { is_def?: number; is_stop?: number };

export interface Section<Name extends string = string> {
  title: string;
  fields: readonly (Field & { field: Name })[];
}

/** Rules for numbers have a list of their own. */
export type EditedModule = RecordModule | "number_rule";
/** What an editor can show: what it loads, and a password, which is never told. */
type FieldOf<Module extends EditedModule> = (keyof Replies[`/${Module}/getInfo`] & string) | "pwd";

/**
 * A kind of record: one definition serves its list, its chooser, its grant list and its editor.
 * `record` names the keys in storage (customerChooseRet, customerSaved, customerGrant), `module` the server's paths.
 */
export interface RecordKind<Module extends EditedModule = EditedModule, Name extends string = string> {
  record: RecordName;
  module: Module;
  title: string;
  editor: Address;
  /** A missing code asks for nothing. */
  rights: { add?: RightCode; edit?: RightCode; del?: RightCode };
  keywordPlace: string;
  sortOptions: readonly SortOption[];
  filters?: () => Filters;
  shown?: () => Record<string, string>;
  filterFields?: readonly Field[];
  /** Its records can be stopped; the list shows either those in use or the stopped ones. */
  stops?: true;
  /** So little to say that all share one sheet. */
  isShort?: true;
  /** The chooser can be turned into the list, to edit on the way. */
  modeSwitch?: true;
  sections: readonly Section<Name>[];
  /** Remark under the other sections. */
  remark?: true | { most: number };
  rules?: Rules;
}

type KnownKind = { [Module in EditedModule]: RecordKind<Module, FieldOf<Module>> }[EditedModule];
export const defineKind = <Kind extends KnownKind>(kind: Kind): Kind => kind;

/** Rights to the records that a company sets up first: suppliers, accounts, warehouses, shops. */
export const basics = { add: "basics_add", edit: "basics_edit", del: "basics_del" } as const;

export const recordSorting: readonly SortOption[] = [
  { name: "默认排序", notIcon: true },
  { name: "创建日期", field: "id" },
  { name: "名称", field: "name" },
  { name: "编号", field: "number" },
];

/** Runs the step only for who may; tells everybody else. */
export function withRoot(code: RightCode | undefined, step: () => void) {
  if (!code || checkRoot(code)) step();
  else _errRoot();
}

export type EditorQuery = QueryValues;
