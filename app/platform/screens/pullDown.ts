/*
 * Turns a downward drag on a layer into the shared distance in `pull`, and its release into the
 * entry's pullDown hooks. The first clear movement decides whether a touch pulls. Either way of
 * ending sets the distance back to 0.
 */
import { reactive } from "vue";
import { fire, type Entry } from "./stack";

const TRIGGER = 60;
/**
 * The finger has to travel about 134 px: 134 * 0.45 = 60.3 reaches TRIGGER.
 */
const SLOWED = 0.45;

/** How far the screen on top is pulled, in px; 0 at rest. */
export const pull = reactive({
  id: 0,
  distance: 0,
  get ready() {
    return this.distance >= TRIGGER;
  },
});

/** Listens on a layer for a pull at the very top of its scrolling body. */
export function hearPulls(layer: HTMLElement, entry: Entry) {
  let startX = 0;
  let startY = 0;
  let state: "idle" | "undecided" | "pulling" = "idle";

  layer.addEventListener(
    "touchstart",
    (event) => {
      const target = event.target as Element;
      const body = target.closest<HTMLElement>(".screen-body");
      const alone = event.touches.length === 1;
      // A second finger also lands here and makes the state idle, so letting go then refreshes
      // nothing.
      state = alone && body && body.scrollTop <= 0 && !target.closest(".van-popup, .stays") ? "undecided" : "idle";
      startX = event.touches[0]!.clientX;
      startY = event.touches[0]!.clientY;
    },
    { passive: true },
  );
  layer.addEventListener(
    "touchmove",
    (event) => {
      if (state === "idle") return;
      const down = event.touches[0]!.clientY - startY;
      const aside = Math.abs(event.touches[0]!.clientX - startX);
      if (state === "undecided") {
        if (Math.max(Math.abs(down), aside) < 6) return;
        // 10 down and 4 aside pulls; 5 down and 8 aside stays idle until the next touchstart.
        state = down > aside ? "pulling" : "idle";
        if (state === "idle") return;
      }
      if (event.cancelable) event.preventDefault();
      Object.assign(pull, { id: entry.id, distance: Math.max(0, down * SLOWED) });
    },
    { passive: false },
  );
  const release = () => {
    // Read before the reset below, since `ready` is worked out from the distance.
    const refresh = state === "pulling" && pull.ready;
    state = "idle";
    pull.distance = 0;
    if (refresh) fire(entry, "pullDown");
  };
  layer.addEventListener("touchend", release);
  layer.addEventListener("touchcancel", () => {
    state = "idle";
    pull.distance = 0;
  });
}
