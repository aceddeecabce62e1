/*
 * Holds the address table against the .vue files on disk.
 */
import { existsSync } from "node:fs";
import { expect, test } from "vitest";
import { pages } from "./pages";

test("every address has its screen", () => {
  // Paths count from the working directory: "/pages/index/index" needs app/pages/index/index.vue.
  expect(Object.keys(pages).filter((address) => !existsSync(`app${address}.vue`))).toEqual([]);
});
