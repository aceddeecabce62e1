/*
 * Gives two sets of shared settings for kinds of records, the numbered one built on the plain one;
 * `satisfies` checks both while their exact types stay.
 */
import { recordSorting, type RecordKind } from "./kind";

const name = { field: "name", label: "名称", required: true } as const;
const number = { field: "number", label: "编号" } as const;

/** What the small dictionaries have in common; a kind tells the rest. */
export const dictionary = {
  rights: { add: "auxiliary_add", edit: "auxiliary_edit", del: "auxiliary_del" },
  keywordPlace: "名称、备注",
  sortOptions: recordSorting.slice(0, 3),
  sections: [{ title: "基本信息", fields: [name] }],
  remark: true,
  isShort: true,
  rules: { name: "请输入名称" },
} satisfies Partial<RecordKind>;

/**
 * The spread is shallow: `sections` is replaced as a whole, so the name field must be listed
 * again, while rights and rules are shared.
 */
export const numberedDictionary = {
  ...dictionary,
  keywordPlace: "名称、简拼、编号、备注",
  sortOptions: recordSorting,
  modeSwitch: true,
  sections: [{ title: "基本信息", fields: [name, number] }],
} satisfies Partial<RecordKind>;
