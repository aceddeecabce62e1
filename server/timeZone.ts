import { existsSync } from "node:fs";
import { StartError } from "./startError";

/** In summer London differs from UTC, too. */
const SUMMER = new Date("2026-07-01T00:00:00Z");

const timeIn = (timeZone: string) => SUMMER.toLocaleString("sv", { timeZone });

function meansUtc(zone: string): boolean {
  if (zone === "" || zone === "/etc/localtime") return true; // the machine's own, whatever that is
  if (zone.startsWith("/")) return existsSync(zone);
  if (/[a-z>][+-]?0+$/i.test(zone)) return true; // such as UTC0
  try {
    return timeIn(zone) === timeIn("UTC");
  } catch {
    return false;
  }
}

/** Node counts in UTC, without a word, where it does not understand `TZ`. */
export function demandTimeZone(TZ = "") {
  const isUtc = SUMMER.getTimezoneOffset() === 0;
  if (isUtc && !meansUtc(TZ.replace(/^:/, ""))) {
    throw new StartError(`The time zone ${TZ} is unknown: name one like Asia/Shanghai in TZ.`);
  }
}
