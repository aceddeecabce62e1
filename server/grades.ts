import type { Db } from "./db/database";

/** Prices of a goods beside its usual ones, in percent of what it sells for. */
export const priceLevels = [
  { level: "p1", name: "一级批发", percent: 95 },
  { level: "p2", name: "二级批发", percent: 97 },
] as const;

/** What customers of a grade pay. No screen makes levels or grades: every company begins with them. */
export function makeGrades(db: Db) {
  for (const level of priceLevels) db.insert("price_level", level);
  for (const { name, level } of priceLevels) db.insert("customer_grade", { name, level });
  db.insert("customer_grade", { name: "会员九五折", percent: "95" });
}
