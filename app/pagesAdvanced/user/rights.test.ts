/*
 * Checks how switching one right, a group or all of them changes a list of held codes. The two
 * sample groups mix offered and unoffered rights, since those count differently when deciding
 * between giving and taking.
 */
import type { RightGroup } from "@contract/replies/company";
import { expect, test } from "vitest";
import { toggleRight, toggleAllRights, toggleGroup } from "./rights";

/**
 * An isHas other than "1" marks a right that is not offered.
 */
const item = (val: string, isHas = "1") => ({ val, name: val, isHas });
const sale: RightGroup = { name: "销售", list: [item("form"), item("add"), item("secret", "0")] };
const hidden: RightGroup = { name: "其他", isNotShowM: 1, list: [item("room"), item("price_edit", "0")] };
const groups = [sale, hidden];
const codes = ["form", "add", "secret", "room", "price_edit"];

/**
 * Builds a fresh list for each case, because the toggles change its entries in place.
 */
const after = (held: string[], change: (root: { name: string; info: string }[]) => void) => {
  const root = codes.map((name) => ({ name, info: held.includes(name) ? "1" : "0" }));
  change(root);
  return root.filter(({ info }) => info === "1").map(({ name }) => name);
};

// Holding form, add and room counts as full, as secret is not offered, so all are taken. Without
// room the rest is given, although its group is marked isNotShowM.
test.each([
  ["nothing", [], codes.slice(0, 4)],
  ["all but what is not offered", ["form", "add", "room"], []],
  ["all but one of a hidden group", ["form", "add"], codes.slice(0, 4)],
  ["the prices alone", ["price_edit"], codes],
  ["everything", codes, ["price_edit"]],
])("全选 over %s", (_, held, left) => {
  expect(after(held, (root) => toggleAllRights(root, groups))).toEqual(left);
});

test("a group is switched with what it does not show, and leaves the others alone", () => {
  expect(after(["form"], (root) => toggleGroup(root, sale))).toEqual(["form", "add", "secret"]);
  expect(after(["room"], (root) => toggleGroup(root, hidden))).toEqual([]);
  // Within its own group price_edit is switched along, unlike in 全选.
  expect(after([], (root) => toggleGroup(root, hidden))).toEqual(["room", "price_edit"]);
  expect(after(["form"], (root) => toggleRight(root, "unknown"))).toEqual(["form"]);
});
