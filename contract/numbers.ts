import { isOn } from "./sysCfg";

/** How the bills of one kind are numbered. */
export interface NumberRule {
  prefix: string;
  /** Digits of the running number. */
  len: unknown;
  /** 1 where the part stands in the number. */
  year: unknown;
  month: unknown;
  day: unknown;
  rand: unknown;
}

const MOST_DIGITS = 30;
/** What a bill takes as its number. */
export const LONGEST_NUMBER = 50;

/** The part that bills of one period share; their running numbers count within it. */
export const leadOf = ({ prefix, year, month, day }: NumberRule, date: Date) =>
  [prefix, isOn(year) && date.getFullYear(), isOn(month) && date.getMonth() + 1, isOn(day) && date.getDate()]
    .filter(Boolean)
    .join("");

export const numberOf = (rule: NumberRule, date: Date, running: number, digit: number) =>
  leadOf(rule, date) +
  (isOn(rule.rand) ? digit : "") +
  String(running).padStart(Math.min(Number.parseInt(String(rule.len), 10) || 0, MOST_DIGITS), "0");
