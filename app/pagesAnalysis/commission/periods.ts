import dayjs from "dayjs";
import { getDateTime, getMonthBegin } from "@/trait";

const write = (date: dayjs.Dayjs) => date.format("YYYY-MM-DD HH:mm");
const whole = (unit: "day" | "month" | "year", date: dayjs.Dayjs) => ({
  start_time: write(date.startOf(unit)),
  end_time: write(date.endOf(unit)),
});

/** Periods in one tap. The month so far ends now, all others with their last day. */
export const quickPeriods = [
  { name: "昨日", period: () => whole("day", dayjs().subtract(1, "day")) },
  { name: "今日", period: () => whole("day", dayjs()) },
  { name: "本月", period: () => ({ start_time: getMonthBegin("nyrsf"), end_time: getDateTime("nyrsf") }) },
  // From the first of the month: a month before the 31st there may be no such day.
  { name: "上月", period: () => whole("month", dayjs().startOf("month").subtract(1, "month")) },
  { name: "本年", period: () => whole("year", dayjs()) },
];
