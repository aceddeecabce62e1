const MINUTE = 60_000;
/** Between two looks at the phone: what was asked at the first may still be on its way. */
const MOMENT = 5000;

const isSeen = () => document.visibilityState === "visible";
const untilMidnight = () => new Date().setHours(24, 0, 0, 0) - Date.now();

/** Tells when the phone is taken in hand again, and when a new day begins on one that is never put away. */
export function hearWaking(wake: () => void) {
  let told = new Date();
  const isNewDay = () => told.toDateString() !== new Date().toDateString();
  const isJustTold = () => !isNewDay() && Math.abs(Date.now() - told.getTime()) < MOMENT;
  function tell() {
    told = new Date();
    wake();
  }
  function watchDay() {
    if (isSeen() && isNewDay()) tell();
    // Timers sleep with the phone, and its clock can be set: so no wait is longer than a minute.
    setTimeout(watchDay, Math.min(untilMidnight(), MINUTE));
  }
  watchDay();
  document.addEventListener("visibilitychange", () => {
    if (isSeen() && !isJustTold()) tell();
  });
  // Taken in hand, a phone often has no network yet: what was asked for then has not come.
  addEventListener("online", () => {
    if (isSeen()) tell();
  });
  // Some browsers bring a page back by Back or Forward without a word about its being seen.
  addEventListener("pageshow", ({ persisted }) => {
    if (persisted && !isJustTold()) tell();
  });
}
