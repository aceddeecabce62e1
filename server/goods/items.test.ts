/*
 * Runs itemsIn on written texts and compares the names of the items it finds, in their order, and
 * the words it leaves over.
 */
import { expect, test } from "vitest";
import { itemsIn } from "./items";

const shirts = ["红色/L", "红色/XL", "红色/XXL", "白色/L", "白色/XL"];
const towels = ["大号", "特大号", "白色", "米白色"];

// "T恤XXL白色" names both xxl and 白色, but no shirt has the two together, so nothing is found and the
// whole text comes back.
test.each<[string, string[], string[], string]>([
  ["T恤 XXL 红色", shirts, ["红色/XXL"], "t恤"],
  ["T恤XL码白色", shirts, ["白色/XL"], "t恤"],
  ["红色T恤", shirts, ["红色/L", "红色/XL", "红色/XXL"], "t恤"],
  ["POLO 2XL", shirts, [], "polo2xl"],
  ["T恤XXL白色", shirts, [], "t恤xxl白色"],
  ["特大号毛巾", towels, ["特大号"], "毛巾"],
  ["特大号毛巾", ["大号", "小号"], [], "特大号毛巾"],
  ["大号毛巾", towels, ["大号"], "毛巾"],
  ["毛巾（米白色）", towels, ["米白色"], "毛巾"],
  ["深蓝色毛巾", ["蓝色"], [], "深蓝色毛巾"],
])("%s of %j", (text, names, meant, rest) => {
  const found = itemsIn(
    text,
    names.map((name) => ({ nod: name, name })),
  );
  expect([found.items.map(({ name }) => name), found.rest]).toEqual([meant, rest]);
});
