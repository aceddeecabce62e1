/*
 * Checks how amounts are padded, cut and grouped under two settings of the company's places, given
 * once as text and once as a number.
 */
import { expect, test } from "vitest";
import { setStorageSync } from "@/trait/storage";
import { amountText, withPlaces } from "./amount";

test("an amount gets the company's places, loses none, and is grouped", () => {
  setStorageSync("sysCfg", { price_decimal_digits: "2" });
  // Three agreed places stay, and text that is no plain number comes back unchanged.
  const values = [28, "28.5", "-0.125", "12.", 0, "", "12846/386420.50", 1234567890.5];
  expect(values.map(withPlaces)).toEqual([
    "28.00",
    "28.50",
    "-0.125",
    "12.00",
    "0.00",
    "",
    "12846/386420.50",
    "1234567890.50",
  ]);
  expect(["1234567.8", "-1000"].map(amountText)).toEqual(["1\u2009234\u2009567.80", "-1\u2009000.00"]);
  // Five or more places are cut, not rounded: 1.428… gives 1.42, and -0.001234 loses its minus as
  // well.
  const quotients = [10 / 3, "1.4285714285714285714", -0.001234];
  expect(quotients.map(withPlaces)).toEqual(["3.33", "1.42", "0.00"]);
  setStorageSync("sysCfg", { price_decimal_digits: 4 });
  expect(["2.5", 10 / 3].map(withPlaces)).toEqual(["2.5000", "3.3333"]);
});
