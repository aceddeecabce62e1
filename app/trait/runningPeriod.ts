import { onLook } from "@/platform/screens";

type Period = Record<"start_time" | "end_time", string>;

const dayOf = (time: string) => time.slice(0, 10);

/**
 * A period that ends today ends on the next day, too, once that has come, unless a person has picked another one.
 * `change` writes it into the filters. Gives what sets it anew at once.
 */
export function followToday(
  filters: Partial<Record<keyof Period, unknown>>,
  read: () => Period,
  change: (period: Period) => unknown,
) {
  let given = read();
  function renew() {
    given = read();
    change(given);
  }
  onLook(() => {
    const isPicked = filters.start_time !== given.start_time || filters.end_time !== given.end_time;
    if (!isPicked && dayOf(read().end_time) !== dayOf(given.end_time)) renew();
  });
  return renew;
}
