import { beforeEach, expect, test } from "vitest";
import { getStorageSync, removeStorageSync, setStorageSync } from "@/trait/storage";
import { billFilters } from "./filters";

beforeEach(() => ["sysCfg", "sorListTypeVal", "sorListType"].forEach(removeStorageSync));

const pick = async (name: string) => {
  const { load, picked } = billFilters.order("sor");
  const states = await load();
  picked?.(states.find((state) => state.name === name)!);
  return states.map(({ id }) => id);
};

test("the state of orders is remembered, and has more choices, only with the new order form", async () => {
  expect(await pick("部分出库")).toEqual([0, 1, 2, 3, 4]);
  expect(getStorageSync("sorListType")).toBe(false);
  setStorageSync("sysCfg", { isCanNewYdForm: "1" });
  expect(await pick("未出库+部分出库")).toEqual([0, 1, 2, 3, 5, 4, 6]);
  expect([getStorageSync("sorListTypeVal"), getStorageSync("sorListType")]).toEqual([5, "未出库+部分出库"]);
});
