/*
 * Checks which figures a viewer reads as they are, which turn to zero and which stay unknown. The
 * viewers are made by hand from a list of rights, so no stored rights play a part in the values.
 */
import type { RightCode } from "@contract/rights";
import { expect, test } from "vitest";
import { noAssets, noCounts, simpleFigures, storeFigures, todayFigures, type Viewer } from "./figures";

const counts = { ...noCounts, sales: "80.00", grosssales: "30.00", numbers: 4, roomNums: "12", cusNums: 9 };
const assets = { ...noAssets, productAmt: "60.5", receiveAmt: "7", repayAmt: "8" };
const viewer = (codes: RightCode[], more: Partial<Viewer> = {}): Viewer => ({
  may: (code) => codes.includes(code),
  hidesCost: false,
  isOpen: true,
  ...more,
});
const selling: RightCode[] = ["sale_form", "index_sale_form"];

// The cases are full sight, hidden cost, one of the two needed rights missing, and a closed eye.
// Hidden cost takes away the profit alone.
test.each([
  [viewer(selling), ["30.00", "80.00", "4"]],
  [viewer(selling, { hidesCost: true }), ["0.00", "80.00", "4"]],
  [viewer(["sale_form"]), ["0.00", "0.00", "0"]],
  [viewer(selling, { isOpen: false }), ["0.00", "0.00", "0"]],
])("today's figures: case %#", (who, values) => {
  expect(todayFigures(counts, who).map(({ value }) => value)).toEqual(values);
});

test("stock counts for who takes it, its value for who may see what goods cost", () => {
  const firstOf = (who: Viewer) => storeFigures(counts, assets, who)[0]!.map(({ value }) => value);
  // Amounts are brought to two places, "60.5" to "60.50"; the debt of "8" reads zero because
  // payment_form is missing.
  expect(firstOf(viewer(["room_add", "gather_form"]))).toEqual(["12/60.50", "7.00", "0.00"]);
  expect(firstOf(viewer(["room_add"], { hidesCost: true }))).toEqual(["12/0.00", "0.00", "0.00"]);
  // The simplified layout asks for index_assets_form here, so gather_form is not enough.
  expect(simpleFigures(counts, assets, viewer(["room_add", "gather_form"]))[2]!.value).toBe("0.00");
});

test("what has not come is no zero, except where it is hidden", () => {
  const owner = viewer([...selling, "room_add", "gather_form"]);
  const seen = [...todayFigures({}, owner), ...storeFigures({ roomNums: "12" }, {}, owner)[0]!];
  // The sums that have not come stay undefined, or a dash beside the known stock of 12. The last
  // is zero because the owner lacks payment_form.
  expect(seen.map(({ value }) => value)).toEqual([undefined, undefined, undefined, "12/–", undefined, "0.00"]);
});
