/*
 * Offers the periods by which debts are filtered and words the chosen one: "other" reads as its
 * two ends, the rest as their name.
 */
import type { Period } from "@/trait/handBacks";

export const periods = [
  { id: "all", name: "全部" },
  { id: "month", name: "本月" },
  { id: "monthBef", name: "上个月" },
  { id: "other", name: "其他时间" },
] as const satisfies { id: Period["cycleId"]; name: string }[];

export const wholePeriod: Period = { cycleId: "all", cycleName: "全部" };

export const periodName = ({ cycleId, cycleName, startTime, endTime }: Period) =>
  cycleId === "other" ? `${startTime} ~ ${endTime}` : cycleName;
