import type { Partner } from "../books/openItems";
import type { Call } from "../calls/call";
import { writers } from "../calls/texts";
import { named } from "../records/names";
import { Refusal } from "../refusal";
import { figuresOf } from "./ledger";
import { endOf, periodText, type Period } from "./period";
import { sides } from "./sides";

/** The head of a partner's detail and of his statement. */
export function headOf({ db }: Pick<Call, "db">, partner: Partner, party: number | null, period: Period) {
  const found = named(db, partner, party);
  if (!found) throw new Refusal("记录不存在");
  const { money } = writers(db);
  const figures = figuresOf(db, partner, found.id, period);
  const text = (name: keyof typeof figures) => money(figures[name].toFixed());
  const { back, paid } = sides[partner];
  return {
    ...found,
    ...{ begin_arrears: text("begin"), bef_arrears: text("before"), increase_arrears: text("increase") },
    ...{ [back]: text("back"), discount: text("discount"), arrears: text("arrears"), arrearsNow: text("now") },
    ...{ re: text("returns"), [paid]: text("paid") },
    ...{ startTime: period.start, endTime: period.end },
    ...{ theStr: periodText(period), endTimeString: endOf(period) },
  };
}
