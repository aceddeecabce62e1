/*
 * Tests that saving settings is all or nothing: one refused value keeps the others in the same
 * request from being stored.
 */
import { expect, test } from "vitest";
import { startServer } from "../../test/server";

test("a save changes the known settings that it carries, and nothing when one is refused", async () => {
  const server = await startServer();
  const owner = await server.login();
  const read = async () => {
    const { list } = (await owner("/sys_cfg/all")).info as { list: { name: string; info: string }[] };
    return Object.fromEntries(list.map(({ name, info }) => [name, info]));
  };
  // Taken before any save, as the measure for both comparisons below.
  const before = await read();
  const refused: Record<string, string>[] = [
    { form_day: "0" },
    { form_day: "" },
    { sys_name: " " },
    { integral_proportion: "" },
    { price_decimal_digits: "-1" },
    { num_decimal_digits: "5" },
    { tax_rate: "113" },
    { form_day: "1e9" },
    { enable_batch: "yes" },
  ];
  // Each wrong value travels with a valid tax_open, so a save that stored part of a request would
  // show in the comparison afterwards.
  for (const wrong of refused) {
    expect(await owner("/sys_cfg/save", { tax_open: "1", ...wrong })).toMatchObject({ state: "error" });
  }
  expect(await read()).toEqual(before);
  expect(await owner("/sys_cfg/save", { tax_open: "1", unknown: "1" })).toMatchObject({ state: "success" });
  // The unknown name is passed over without an error and does not turn up among the settings.
  expect(await read()).toEqual({ ...before, tax_open: "1" });
  expect((await owner("/sys_cfg/get")).info).toMatchObject({ isCanSaleTax: "1" });
  await server.close();
});
