/*
 * Checks the arithmetic of bill heads and of dividing an amount, with plain values and neither
 * server nor database. Only the figures named in a case are compared.
 */
import { expect, test } from "vitest";
import { spread, workOut } from "./figures";
import { goodsBillFacts } from "./kinds";

const line = (total: string, tax_total: string | null = null) => ({ total, tax_total });

// In the second case 90 + 5 = 95, less the deposit of 15 is 80, less 20 and 30 leaves a debt of
// 30. An emptied discount counts as 0, while a missing one takes the sum of the lines.
test.each([
  [
    "cut, with tax where a line has it",
    "sale",
    [line("27", "30.51"), line("12.345")],
    {},
    { total: "42.85", debt: "42.85" },
  ],
  [
    "from discount, further costs, deposit, stored value and payment",
    "sale",
    [line("100")],
    { discount: "90", cost: "5", deposit: "15", balance: "20", money: "30" },
    { actual: "95", total_sum: "80", debt: "30" },
  ],
  ["given away", "sale", [line("100")], { discount: "0" }, { actual: "0", debt: "0" }],
  ["emptied, as the screen adds it up", "sor", [line("100")], { discount: "", cost: "5" }, { actual: "5" }],
  [
    "of a return as typed, owed back",
    "reSale",
    [line("100")],
    { actual: "80", money: "50" },
    { actual: "80", debt: "-30" },
  ],
  [
    "of an order, which owes nothing",
    "bor",
    [line("100")],
    { deposit: "40" },
    { actual: "100", money: "100", debt: "0" },
  ],
  ["of goods that nobody pays", "otSale", [line("7.5")], { money: "5" }, { total: "7.5", money: "0", debt: "0" }],
] as const)("the amounts of a bill: %s", (_what, kind, lines, posted, expected) => {
  expect(workOut(goodsBillFacts(kind)!, [...lines], posted, 2)).toMatchObject(expected);
});

// The parts have to add up to the whole. Where the weights come to 0, the last list decides: 6 by
// 1 and 2 gives 2 and 4.
test.each([
  ["10", ["1", "1", "1"], ["3.33", "3.34", "3.33"]],
  ["-5", ["10", "-5"], ["-10", "5"]],
  ["6", ["0", "0"], ["2", "4"]],
])("%s is spread without rest", (whole, weights, parts) => {
  expect(spread(whole, weights, 2, ["1", "2"])).toEqual(parts);
});
