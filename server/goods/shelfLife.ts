/*
 * Works out when goods expire from the day they were made, how many days remain and which colour
 * shows it. `shelfLifeOf` reads the rule from the database; its result goes to `expiryOf`, which
 * calculates without a query.
 */
import dayjs from "dayjs";
import { now } from "../calls/fields";
import type { Db } from "../db/database";

export interface ShelfLife {
  quality_day: number;
  quality_tips_day: number;
  quality_type: "day" | "month" | "year";
}

/**
 * An unknown or null id gives zero days, which `expiryOf` answers with empty texts and the grey
 * colour.
 */
export const shelfLifeOf = (db: Db, goods: number | null) =>
  db.get<ShelfLife>("SELECT quality_day, quality_tips_day, quality_type FROM goods WHERE id = ?", goods) ?? {
    quality_day: 0,
    quality_tips_day: 0,
    quality_type: "day" as const,
  };

const colours = { expired: "red", soon: "orange", fresh: "grey" };

function urgencyOf(daysLeft: number, { quality_tips_day }: ShelfLife) {
  if (daysLeft < 0) return "expired";
  return daysLeft <= quality_tips_day ? "soon" : "fresh";
}

/** When goods of that day expire, how many days are left, and how urgent that is. */
export function expiryOf(made: string, life: ShelfLife, today = now().slice(0, 10)) {
  const { quality_day, quality_type } = life;
  if (!made || !quality_day) return { expire_time: "", sup_day: "" as const, color: colours.fresh };
  // Month steps end at the last day of a shorter month: 2023-01-31 plus one month is 2023-02-28.
  const end = dayjs(made).add(quality_day, quality_type);
  // Zero on the day of expiry itself, so goods turn "expired" one day later.
  const left = end.diff(dayjs(today), "day");
  return { expire_time: end.format("YYYY-MM-DD"), sup_day: left, color: colours[urgencyOf(left, life)] };
}
