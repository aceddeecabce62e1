import type { Address } from "@/config/pages";
import { isRootOk, type Root } from "@/trait/auth";
import type { IconName } from "../app-icon/icons";

export interface MenuRow {
  caption: string;
  opens: Address | (() => void);
  icon?: IconName;
  /** Codes joined by "&". Without them the caption is missing; the row and its add button stay. */
  root?: Root;
  /** Without these the whole row is missing. */
  rowRoot?: Root;
  /** Taken away by a switch of the company. */
  hidden?: boolean;
  add?: Address;
  addRoot?: Root;
  /** Quiet words after the caption. */
  note?: string;
}

export interface MenuSection {
  title?: string;
  /** Gives the icons their colour. */
  area?: "sale" | "buy" | "stock" | "money";
  rows: MenuRow[];
}

const may = (codes?: string) => !codes || isRootOk(codes);

/** What this user sees of a menu. */
export const seenMenu = (sections: MenuSection[]) =>
  sections.map((section) => ({
    ...section,
    rows: section.rows
      .filter(({ hidden, rowRoot }) => !hidden && may(rowRoot))
      .map((row) => ({ ...row, canOpen: may(row.root), canAdd: !!row.add && may(row.addRoot) })),
  }));
