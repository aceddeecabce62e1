/*
 * Makes the two series of the home page chart, sales in and purchases out, with one number per
 * calendar day. The list of dates is made first, and both series are laid out along it, so their
 * entries match by position.
 */
import type { Call } from "../calls/call";
import { now } from "../calls/fields";
import { select } from "../calls/lists";
import { holds } from "../calls/rights";
import { hides } from "../calls/tells";
import { readSettings } from "../company";
import { movedRows, type Side } from "../reports/selection";
import { asking } from "./today";

const MOST = 366;

/** Sales and purchases of each of the last days, today the last. */
export function lastDays(call: Call) {
  const { db, user } = call;
  // Text that is no number and 0 become 1, -3 becomes 1, 7.9 becomes 7 and 1000 becomes 366.
  const day = Math.min(Math.max(Math.trunc(Number(readSettings(db).form_day)) || 1, 1), MOST);
  const today = new Date();
  // `Date` carries days below 1 into the month before: on 3 March 2023 with 7 days, the first is
  // day -3, 25 February.
  const dates = Array.from({ length: day }, (_, index) =>
    now(new Date(today.getFullYear(), today.getMonth(), today.getDate() - day + 1 + index)).slice(0, 10),
  );
  const sums = (side: Side, sign: 1 | -1) => {
    const isHidden = side === "purchase" && hides(user, "cost");
    // Zeros in full length keep the series in step with the dates.
    if (isHidden || !holds(user, "index_cash_form")) return dates.map(() => 0);
    const rows = asking(call, { start_time: dates[0], end_time: `${dates.at(-1)} 23:59:59` });
    const { from, ...selection } = movedRows(rows, side, "goods");
    const { where, values } = select(rows, { from, ...selection });
    const found = db.all<{ date: string; sum: string }>(
      `SELECT substr(moved.time, 1, 10) AS date, decimal(sum(moved.total)) AS sum FROM ${from} ${where}
       GROUP BY substr(moved.time, 1, 10)`,
      ...values,
    );
    const byDate = new Map(found.map(({ date, sum }) => [date, Number(sum) * sign]));
    // The query gives no row for a day without bills.
    return dates.map((date) => byDate.get(date) ?? 0);
  };
  return {
    info: {
      date: dates.map((date) => `${Number(date.slice(8))}号`),
      in: sums("sale", -1),
      out: sums("purchase", 1),
      day,
    },
  };
}
