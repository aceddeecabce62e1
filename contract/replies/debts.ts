import type { DebtField } from "../debts";
import type { Coded } from "../named";

/** Sums over all partners that the filters select. */
export type DebtTotals = Record<"totalArrears" | "beginArrears" | "increaseArrears" | "discount", string> &
  Partial<Record<DebtField<"partners">, number>> &
  Partial<Record<DebtField<"totalBack">, string>>;

interface Partner {
  id: number;
  name: string;
  number: string;
  contacts: string;
  tel: string;
  arrears: string;
}

/** How one partner's arrears came about in a period. */
export interface DebtHead extends Partial<Record<DebtField<"back" | "paid">, string>> {
  id: number;
  name: string;
  begin_arrears: string;
  bef_arrears: string;
  increase_arrears: string;
  discount: string;
  arrears: string;
  /** Today, whatever the period; a shared statement does not tell it. */
  arrearsNow?: string;
  /** What came back, and what was paid. */
  re: string;
  startTime: string;
  endTime: string;
  theStr: string;
  endTimeString: string;
  cycleId?: string;
  orderAsc?: string;
  /** By which the statement opens without a login, and the bills in it; "" where they stay shut. */
  shareStr: string;
  shareItemStr: string;
}

/** A bill in a partner's book. */
export interface DebtEntry {
  type: Coded;
  number: string;
  time: string;
  /** Of the bill's screen; "" without one. */
  module: string;
  /** 0: the caller may not open it. */
  root?: number;
}
export interface StatementEntry extends DebtEntry {
  typeString: string;
  money: string;
  discount: string;
  typedata: { shorttitle: string; actual: string; money: string };
  surplus: string;
}
/** With the balance after it. */
export interface RunningEntry extends DebtEntry, Partial<Record<DebtField<"settled" | "left">, string>> {
  or: string;
  yh: string;
  dqqk: string;
}

type Module = "receivable_arrears" | "pay_arrears";
export type DebtReplies = Record<`/${Module}/count`, DebtTotals> &
  Record<`/${Module}/detail${"" | "NoAuth"}`, DebtHead>;
export type DebtRows = Record<`/${Module}/lists`, Partner> &
  Record<`/${Module}/flow${"" | "NoAuth"}`, StatementEntry> &
  Record<`/${Module}/flowNew`, RunningEntry>;
