import { ref, watch } from "vue";
import { afterFrame } from "./frame";

/** More than a phone shows at once. */
const SCREENFUL = 10;

/**
 * How many rows of a list to build: when it fills, one screen of them, and the others screen by screen while those are looked at.
 * What is added later is there at once.
 */
export function useFirstRows(count: () => number) {
  const built = ref(Infinity);

  const buildMore = () =>
    afterFrame(() => {
      built.value += SCREENFUL;
      if (built.value < count()) buildMore();
      else built.value = Infinity;
    });

  function fill(now: number, before = 0) {
    if (before || now <= SCREENFUL) return;
    if (built.value === Infinity) buildMore();
    built.value = SCREENFUL;
  }
  watch(count, fill, { immediate: true });
  return built;
}
