/*
 * Checks each demo goods' picture path against the files on disk, relative to the project root.
 */
import { existsSync } from "node:fs";
import { expect, test } from "vitest";
import { demoGoods } from "./goodsList";
import { pictureFor } from "./pictures";

test("every goods of the demonstration has a drawing that is there", () => {
  // The "-" stands in for an empty path, which would otherwise name the existing folder and pass.
  const without = demoGoods
    .map(([, , name]) => name)
    .filter((name) => !existsSync(`app/public/${pictureFor(name) || "-"}`));
  expect(without).toEqual([]);
});
