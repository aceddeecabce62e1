import { onLook } from "@/platform/screens";

interface Period {
  start_time: string;
  end_time: string;
}

const dayOf = (time: string) => time.slice(0, 10);

/** A period that ends today ends on the next day, too, once that has come, unless a person has picked another one. */
export function followToday(filters: Partial<Record<keyof Period, unknown>>, read: () => Period, changed = () => {}) {
  let given = read();
  onLook(() => {
    const isPicked = filters.start_time !== given.start_time || filters.end_time !== given.end_time;
    const now = read();
    if (isPicked || dayOf(now.end_time) === dayOf(given.end_time)) return;
    given = now;
    Object.assign(filters, now);
    changed();
  });
}
