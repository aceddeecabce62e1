import { exact, type Decimal } from "../../contract/decimal";
import { lineAmount, lineAmounts } from "../../contract/lineAmounts";
import { sumOf } from "../../contract/spread";
import { isOn } from "../../contract/sysCfg";
import { fromUnits, toUnits } from "../db/amount";
import { Refusal } from "../refusal";
import type { GoodsBillFacts } from "./kinds";

export interface LineAmount {
  total: string;
  tax_total: string | null;
}

/** A line with its amounts as everybody sees them, whatever was posted, or kept while the company had more places. */
export function asSeen<Line extends LineAmount & { tax: string | null }>(line: Line, places: number): Line {
  const { total, tax, tax_total } = lineAmounts(line, places);
  const given = (amount: number | undefined) => (amount === undefined ? null : String(amount));
  return { ...line, total: String(total), tax: given(tax), tax_total: given(tax_total) };
}

/** With tax where the line has it. */
export const amountOf = ({ total, tax_total }: LineAmount) => exact(tax_total ?? total);

/** What the lines of a saved bill come to. */
export const totalOf = (lines: LineAmount[], hasTax = true) =>
  sumOf(lines.map((line) => (hasTax ? amountOf(line) : exact(line.total))));

export { spread, sumOf } from "../../contract/spread";

/** What a customer is given for an amount. */
export const pointsOf = (cfg: { integral_open?: unknown; integral_proportion?: unknown }, amount: Decimal) =>
  isOn(cfg.integral_open)
    ? exact(amount)
        .times(exact(String(cfg.integral_proportion)))
        .round(2, 0)
        .toFixed()
    : "0";

const NAMES = ["total", "discount", "cost", "actual", "deposit", "total_sum", "balance", "money", "debt"] as const;
export type Figures = Record<(typeof NAMES)[number], string>;

/**
 * The amounts of a bill's head, from its lines and from what a person decides: discount, cost, deposit, payment. What a
 * saved bill has already stays, though the company may have fewer places now.
 */
export function workOut(
  facts: Pick<GoodsBillFacts, "due" | "owes" | "partner"> & Partial<Pick<GoodsBillFacts, "goods">>,
  lines: LineAmount[],
  posted: Partial<Record<keyof Figures, string>>,
  places: number,
  saved?: Figures,
): Figures {
  function given(name: keyof Figures) {
    const amount = exact(fromUnits(toUnits(posted[name] ?? null)));
    return saved && amount.eq(saved[name]) ? amount : amount.round(places, 0);
  }
  // What goods are worth that become others knows no tax.
  const sum = sumOf(lines.map((line) => lineAmount(line, places, facts.goods !== "made")));
  const none = exact(0);
  const figures = { total: sum, discount: sum, cost: none, actual: sum, deposit: none, total_sum: sum };
  const rest = { balance: none, money: none, debt: none };
  const texts = (all: Record<keyof Figures, ReturnType<typeof exact>>) =>
    Object.fromEntries(NAMES.map((name) => [name, all[name].toFixed()])) as Figures;

  if (!facts.due) return texts({ ...figures, ...rest });
  if (facts.due === "typed") {
    const actual = posted.actual ? given("actual") : sum;
    const money = given("money");
    const debt = actual.minus(money).times(facts.owes ?? 1);
    return texts({ ...figures, ...rest, discount: actual, actual, total_sum: actual, money, debt });
  }
  const discount = posted.discount === undefined ? sum : given("discount");
  const cost = given("cost");
  const deposit = given("deposit");
  const actual = discount.plus(cost);
  const [due, taken] =
    facts.due === "ordered"
      ? ["总计金额", "定金"]
      : [facts.partner === "supplier" ? "本单应付" : "本单应收", "扣除定金"];
  if (actual.lt(0)) throw new Refusal(`${due}不正确`);
  if (deposit.lt(0)) throw new Refusal(`${taken}不正确`);
  if (deposit.gt(actual)) throw new Refusal(`${taken}不可超过${due}`);
  if (facts.due === "ordered") return texts({ ...figures, ...rest, discount, cost, actual, deposit, money: actual });

  const total_sum = actual.minus(deposit);
  const balance = given("balance");
  const money = given("money");
  const debt = total_sum.minus(balance).minus(money);
  if (balance.lt(0) || money.lt(0)) throw new Refusal("金额不正确");
  if (debt.lt(0)) throw new Refusal(`本次付款不可超过:${total_sum.minus(balance).toFixed()}`);
  return texts({ total: sum, discount, cost, actual, deposit, total_sum, balance, money, debt });
}

/** Which amount of a bill gives points: what was returned counts, however much of it is paid back. */
export const pointsField = ({ due }: Pick<GoodsBillFacts, "due">) => (due === "typed" ? "total" : "actual");
