import type { BillLine } from "@contract/bills";
import { nextTick, watch } from "vue";
import type { Bill, Cart } from "@/trait/logic/form";

const MOMENT = 1600;

/** Lines that are new, or count more than before. */
export const grownLines = (lines: readonly BillLine[], before: ReadonlyMap<string, number>): BillLine[] =>
  lines.filter(({ uuid, nums }) => !before.has(uuid) || Number(nums) > before.get(uuid)!);

/** Positions of the lines that scanning, choosing or editing has just changed; what a tap on the line did is seen. */
export function onNewLines(bill: Bill, cart: Cart, told: (positions: number[]) => void) {
  let isOwn = false;
  watch(
    () => ({
      isReady: bill.state === "ready",
      nums: new Map(cart.chooseGoodsList.map(({ uuid, nums }) => [uuid, Number(nums)])),
    }),
    (_, { isReady, nums }) => {
      const grown = isReady && !isOwn ? grownLines(cart.chooseGoodsList, nums) : [];
      if (grown.length) told(grown.map((line) => cart.chooseGoodsList.indexOf(line)));
    },
    { flush: "post" },
  );
  function tapped() {
    isOwn = true;
    // A changed price wakes no watcher.
    void nextTick(() => {
      isOwn = false;
    });
  }
  return { tapped };
}

/** Brings the first of them into sight, and tints all for a moment. */
export function pointOut(lines: readonly HTMLElement[]) {
  const [first] = lines;
  const body = first?.closest(".screen-body")?.getBoundingClientRect();
  if (!first || !body) return;
  const { top, bottom } = first.getBoundingClientRect();
  if (top < body.top || bottom > body.bottom) first.scrollIntoView({ block: "center" });
  for (const line of lines) {
    line.animate([{ backgroundColor: "var(--blue-tint)" }, { backgroundColor: "transparent" }], {
      duration: MOMENT,
      easing: "ease-in",
    });
  }
}
