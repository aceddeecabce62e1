import { now } from "../calls/fields";

/** "YYYY-MM-DD HH:mm"; "" has no bound on that side. */
export interface TimeSpan {
  start: string;
  end: string;
}

/** Whole minutes of a month, so many months from now. */
function month(today: Date, shift: number): TimeSpan {
  const year = today.getFullYear();
  const at = today.getMonth() + shift;
  return { start: now(new Date(year, at, 1)).slice(0, 16), end: now(new Date(year, at + 1, 0, 23, 59)).slice(0, 16) };
}

/** A named period decides alone: the phone goes on sending the dates that were picked before it. */
export function periodOf(cycleId = "", start = "", end = "", today = new Date()): TimeSpan {
  if (cycleId === "all") return { start: "", end: "" };
  if (cycleId === "month") return month(today, 0);
  if (cycleId === "monthBef") return month(today, -1);
  return { start, end };
}

const day = (time: string) => time.slice(0, 16).replace(/ (00:00|23:59)$/, "");

export const periodText = ({ start, end }: TimeSpan) => (start || end ? `${day(start)} ~ ${day(end)}` : "全部");

export const endOf = ({ end }: TimeSpan) => day(end) || now().slice(0, 10);
