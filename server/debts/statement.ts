/*
 * Writes the figures of a partner's ledger for a period as the texts that replies and statements
 * show. headOf finds the partner, has figuresOf do the sums and formats them; formulaOf then only
 * picks from that head, so a file cannot differ from the detail on screen.
 */
import type { Partner } from "../../contract/bills";
import { under } from "../../contract/debts";
import type { Call } from "../calls/call";
import { tellers } from "../calls/tells";
import { named } from "../records/names";
import { Refusal } from "../refusal";
import { figuresOf } from "./ledger";
import { endOf, periodText, type TimeSpan } from "./period";
import { debtTerms } from "./terms";

/** The head of a partner's detail and of his statement. */
export function headOf(call: Pick<Call, "db" | "user">, partner: Partner, party: number | null, period: TimeSpan) {
  const { db } = call;
  const found = named(db, partner, party);
  // A missing partner ends here, before any sums are made.
  if (!found) throw new Refusal("记录不存在");
  const { money } = tellers(call);
  const figures = figuresOf(db, partner, found.id, period);
  const text = (name: keyof typeof figures) => money(figures[name].toFixed(), "free");
  // These are names of reply fields, which differ between customers and suppliers.
  const { back, paid } = debtTerms[partner];
  return {
    ...found,
    begin_arrears: text("begin"),
    bef_arrears: text("before"),
    increase_arrears: text("increase"),
    ...under(back, text("back")),
    ...under(paid, text("paid")),
    discount: text("discount"),
    arrears: text("arrears"),
    arrearsNow: text("now"),
    re: text("returns"),
    startTime: period.start,
    endTime: period.end,
    theStr: periodText(period),
    endTimeString: endOf(period),
  };
}

const captions = {
  customer: { due: "应收", back: "收回欠款" },
  supplier: { due: "应付", back: "支付欠款" },
} as const;

/** How the arrears at the end came about, from top to bottom: the first two, less the next two, are the last. */
export function formulaOf(partner: Partner, period: TimeSpan, head: ReturnType<typeof headOf>): [string, string][] {
  // For example 310 + 89.82 - 355 - 1.50 = 43.32. Without a start there is nothing to bring
  // forward, so the opening arrears take the first line.
  const { due, back } = captions[partner];
  // Widened because the field to read is known only at run time.
  const figures: Partial<Record<string, string | number>> = head;
  return [
    period.start ? ["上期结余", head.bef_arrears] : ["期初欠款", head.begin_arrears],
    [`增加${due}欠款`, head.increase_arrears],
    [back, String(figures[debtTerms[partner].back])],
    ["优惠", head.discount],
    ["期末欠款金额", head.arrears],
  ];
}
