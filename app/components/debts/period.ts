import { getStorageSync, setStorageSync, takeStorageSync } from "@/trait/storage";

export const periods = [
  { id: "all", name: "全部" },
  { id: "month", name: "本月" },
  { id: "monthBef", name: "上个月" },
  { id: "other", name: "其他时间" },
] as const;

/** The period of a statement. The server knows the bounds of a named one. */
export interface Period {
  cycleId: (typeof periods)[number]["id"];
  cycleName: string;
  /** Of "other" alone. */
  startTime?: string;
  endTime?: string;
}
export const wholePeriod: Period = { cycleId: "all", cycleName: "全部" };

/** Handed to the chooser, which hands its own back under the same key. */
const KEY = "cycleCfgRet";
export const handPeriod = (period: Period) => setStorageSync(KEY, period);
export const handedPeriod = () => getStorageSync<Period>(KEY) || wholePeriod;
export const takePeriod = () => takeStorageSync<Period>(KEY) || undefined;

export const periodName = ({ cycleId, cycleName, startTime, endTime }: Period) =>
  cycleId === "other" ? `${startTime} ~ ${endTime}` : cycleName;
