/*
 * Checks the arithmetic, precedence and failure cases of evaluateFormula against one fixed set of
 * sizes.
 */
import { expect, test } from "vitest";
import { evaluateFormula } from "./formula";

/**
 * The blank weight makes 长*重 undefined, while the text "1.5" counts as a number.
 */
const sizes = { length: 2, width: "1.5", height: -2, weight: "" };

test.each<[string, number | undefined]>([
  ["长*宽", 3],
  [" 长 + 宽 * 4 / 2 ", 5],
  ["(长+1)*(宽-.5)", 3],
  ["10-3-2", 5],
  ["-长+3*高", -8],
  ["2长", undefined],
  ["长*重", undefined],
  ["长/0", undefined],
  ["长*foo", undefined],
  ["(长", undefined],
  ["长+", undefined],
  ["", undefined],
])("%j gives %s", (formula, result) => expect(evaluateFormula(formula, sizes)).toBe(result));
