import dayjs from "dayjs";

/** How much of a date-time text is wanted: "nyr" up to the day, "nyrsf" up to the minute. */
export type DateFormatCode = "nyrsfm" | "nyrsf" | "nyrs" | "nyr";

const lengths: Record<string, number> = { nyrsf: 16, nyrs: 13, nyr: 10 };
const cutTo = (code: string, text: string) => text.slice(0, lengths[code] ?? 19);
const write = (code: string, date: dayjs.Dayjs) => cutTo(code, date.format("YYYY-MM-DD HH:mm:ss"));

const now = (endOfDay: boolean) => (endOfDay ? dayjs().endOf("day") : dayjs());

export const getDateTime = (code: DateFormatCode = "nyrsfm", endOfDay = false) => write(code, now(endOfDay));

const eightHours = 8 * 3_600_000;
/** The time in UTC+8, wherever the phone is. */
export const getDateTimeBack = (code: DateFormatCode = "nyrsfm", endOfDay = false) =>
  cutTo(code, new Date(now(endOfDay).valueOf() + eightHours).toISOString().replace("T", " "));

export const getMonthBegin = (code: DateFormatCode = "nyrsfm") => write(code, dayjs().startOf("month"));

export const time = () => Date.now();

type DateValue = string | number | null | undefined;

const dateText = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:[ T]([01]?\d|2[0-3])(?::([0-5]?\d)(?::([0-5]?\d))?)?)?$/;

/** A date text in local time, or a time stamp, also as text. NaN for all else, also for 31 February. */
export function toTime(value: DateValue): number {
  if (typeof value === "number") return value;
  const text = value?.trim() ?? "";
  if (/^\d{9,}$/.test(text)) return Number(text);
  const parts = dateText.exec(text);
  if (!parts) return Number.NaN;
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0] = parts
    .slice(1)
    .map((part) => Number(part ?? 0));
  const date = new Date(year, month - 1, day, hour, minute, second);
  return date.getMonth() === month - 1 ? date.getTime() : Number.NaN;
}

/** "" for a missing value and for what is no date. */
export function toDateTime(value: DateValue, code: DateFormatCode = "nyrsfm"): string {
  const stamp = toTime(value);
  return stamp ? write(code, dayjs(stamp)) : "";
}
