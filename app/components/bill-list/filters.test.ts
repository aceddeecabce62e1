import { beforeEach, expect, test } from "vitest";
import { removeStorageSync, setStorageSync } from "@/trait/storage";
import { billFilters, rememberedState, rememberState } from "./filters";

beforeEach(() => ["sysCfg", "sorListTypeVal", "sorListType"].forEach(removeStorageSync));

const states = async () => (await billFilters.order("sor").load()).map(({ id }) => id);

test("the state of orders is remembered, and has more choices, only with the new order form", async () => {
  expect(await states()).toEqual([0, 1, 2, 3, 4]);
  rememberState("sor", 3, "部分出库");
  setStorageSync("sysCfg", { isCanNewYdForm: "1" });
  expect(await states()).toEqual([0, 1, 2, 3, 5, 4, 6]);
  expect(rememberedState("sor")).toBeUndefined();
  rememberState("sor", 5, "未出库+部分出库");
  expect(rememberedState("sor")).toEqual({ filters: { type: 5 }, shown: { type: "未出库+部分出库" } });
  expect(rememberedState("bor")).toBeUndefined();
  rememberState("sor", "");
  expect(rememberedState("sor")).toBeUndefined();
});
