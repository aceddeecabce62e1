/*
 * Finds filters that a screen offers but the server disregards. For a screen with a list,
 * `ignoredOn` takes the address and filter fields from its definition and counts the rows with and
 * without a wish. `wishesFor` supplies values of which at least one should change that count.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { pages, type Address } from "@/config/pages";
import { stack } from "@/platform/screens";
import type { Ask } from "../../../test/client";
import { drawScreen } from "../../../test/drawnBill";
import { signIn } from "../../../test/headless";
import { startServer } from "../../../test/server";
import type { Field } from "../form-field/field";
import type { Filters, List } from "./list";
import ListScreen from "./ListScreen.vue";

type Sent = Record<string, string | number>;

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
  await signIn(server);
});
afterAll(() => server?.close());

/** What a person can ask for; one of these leaves rows out. */
async function wishesFor(field: Field): Promise<(string | number)[]> {
  // Tries all entries of a sheet, as a single one might happen to fit all rows.
  if (field.entry === "sheet") return ((await field.load()) ?? []).map(({ id }) => id);
  // Two far days serve both bounds: 2999 as a start leaves out earlier rows, 1999 as an end leaves
  // out later ones.
  return field.entry === "date" ? ["1999-01-01", "2999-01-01"] : ["987654321"];
}

/** The filters of a screen's list that change nothing; undefined where there is no list, or it has no rows. */
async function ignoredOn(address: Address) {
  const { view } = await drawScreen(address);
  const screen = view.findComponent(ListScreen);
  const list = screen.exists() ? (screen.props() as { list: List<{ id: unknown }> }).list : undefined;
  await stack.back();
  if (!list?.definition.filterFields) return undefined;
  const { url, filterFields } = list.definition;
  // One wish at a time goes over the screen's own parameters, so filters cannot hide each other's
  // effect.
  const count = async (wish: Filters = {}) => (await owner(url, { ...list.llParams, ...wish } as Sent)).count;
  const all = await count();
  // With no rows to leave out, nothing can be told about the filters.
  if (!all) return undefined;
  const ignored: string[] = [];
  for (const field of filterFields) {
    const counts = await Promise.all((await wishesFor(field)).map((wish) => count({ [field.field]: wish })));
    // With 12 rows, counts of 12 and 0 show a working filter, 12 and 12 an ignored one. A sheet
    // without entries counts as ignored too.
    if (counts.every((found) => found === all)) ignored.push(field.field);
  }
  return ignored;
}

test("each filter that a screen offers is known to the server", async () => {
  const ignored: Partial<Record<Address, string[]>> = {};
  for (const address of Object.keys(pages) as Address[]) {
    if ("refresh" in pages[address]) ignored[address] = await ignoredOn(address);
  }
  const judged = Object.entries(ignored).filter(([, names]) => names);
  expect(judged.length).toBeGreaterThan(25);
  expect(judged.filter(([, names]) => names.length)).toEqual([]);
});
