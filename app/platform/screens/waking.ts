const MINUTE = 60_000;

const isSeen = () => document.visibilityState === "visible";
const today = () => new Date().toDateString();
const untilMidnight = () => new Date().setHours(24, 0, 0, 0) - Date.now();

/** Tells when the phone is taken in hand again, and when a new day begins on one that is never put away. */
export function hearWaking(wake: () => void) {
  let day = today();
  function tell() {
    day = today();
    wake();
  }
  function watchDay() {
    if (isSeen() && day !== today()) tell();
    // Timers sleep with the phone, and its clock can be set: so no wait is longer than a minute.
    setTimeout(watchDay, Math.min(untilMidnight(), MINUTE));
  }
  watchDay();
  document.addEventListener("visibilitychange", () => isSeen() && tell());
  // Taken in hand, a phone often has no network yet: what was asked for then has not come.
  addEventListener("online", () => isSeen() && tell());
  // Some browsers bring a page back by Back or Forward without a word about its being seen.
  addEventListener("pageshow", ({ persisted }) => persisted && tell());
}
