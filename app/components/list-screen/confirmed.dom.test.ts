/*
 * Draws the screens with a refreshing page, works their filter panels as a person would, and
 * compares the requests that go out. A spy on `fetch` notes requests in `asked`; `askedBy` empties
 * that record, runs one step and gives what it caused. `tryOut` leads a screen through abandoning,
 * confirming and clearing its choices, and collects faults as text. Screens are tried one after
 * another, because they share the stack, the open sheet and `asked`.
 */
import { flushPromises, type VueWrapper } from "@vue/test-utils";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { pages, type Address } from "@/config/pages";
import { stack } from "@/platform/screens";
import { feedback } from "@/trait/feedback";
import { handOver } from "@/trait/handBacks";
import { drawScreen } from "../../../test/drawnBill";
import { signIn } from "../../../test/headless";
import { startServer } from "../../../test/server";
import FormField from "../form-field/FormField.vue";
import TheDatetime from "../the-datetime/TheDatetime.vue";
import TheTopSearchScreen from "../the-top-search-screen/TheTopSearchScreen.vue";
import FilterSwitch from "./FilterSwitch.vue";

type Sent = Record<string, string>;

let server: Awaited<ReturnType<typeof startServer>>;
/** Filters of the lists, sums and charts that were asked for. */
let asked: { path: string; filters: Sent }[] = [];
beforeAll(async () => {
  server = await startServer();
  await signIn(server);
  // Kept from before the spy is set, since the mock would otherwise call itself without end.
  const { fetch } = globalThis;
  vi.spyOn(globalThis, "fetch").mockImplementation((to, options) => {
    const filters = Object.fromEntries(options?.body as URLSearchParams) as Sent;
    // Lists send a keyword even when it is empty, which tells their requests from others.
    if ("keyword" in filters) asked.push({ path: String(to), filters });
    return fetch(to, options);
  });
});
afterAll(() => {
  vi.restoreAllMocks();
  return server?.close();
});

/** What is asked for by a step, once its rows are. */
async function askedBy(step: () => unknown) {
  // A new array rather than an emptied one, so results given for earlier steps stay as they were.
  asked = [];
  await step();
  // Requests for sums may go out first; the one with a `limit` is that for the rows.
  await vi.waitFor(() => expect(asked.some(({ filters }) => filters.limit)).toBe(true));
  await flushPromises();
  return asked;
}

const tap = (view: VueWrapper, name: string) =>
  view
    .findAll(".tool-row button, .filter-foot button")
    .find((button) => button.text() === name)!
    .trigger("click");

/** Sets each filter of the open panel, as a person does. Gives their names. */
async function chooseAll(view: VueWrapper): Promise<string[]> {
  const names: string[] = [];
  for (const row of view.findAllComponents(FormField)) {
    const { field } = row.props();
    // A line whose condition fails is not shown, so there is nothing to set.
    if (field.when?.() === false) continue;
    names.push(field.field);
    if (field.entry === "choose") {
      handOver([field.key].flat()[0]!, { id: 987654, name: "看错的" });
      // Stands for coming back from the other screen, which is when a pick is taken up.
      stack.showAgain();
    } else if (field.entry === "sheet") {
      await row.find(".van-field__control").trigger("click");
      // The entries are loaded first, so the sheet opens some time after the tap.
      await vi.waitFor(() => expect(feedback.sheet).toBeDefined());
      feedback.sheet!.choose(feedback.sheet!.labels.length - 1);
    } else if (field.entry === "date") row.findComponent(TheDatetime).vm.$emit("confirm", "1999-01-01 00:00");
    else await row.find(".van-field__control").setValue("987654");
  }
  for (const row of view.findAllComponents(FilterSwitch)) {
    names.push(row.props().field);
    await row.find("[role=switch]").trigger("click");
  }
  await flushPromises();
  return names;
}
const shown = (view: VueWrapper) => [
  ...view.findAll<HTMLInputElement>(".filter-fields .van-field__control").map(({ element }) => element.value),
  ...view.findAll(".filter-fields [role=switch]").map((row) => row.attributes("aria-checked")),
];

/** Gives what is wrong with the filters of a screen; nothing where there are none. */
async function tryOut(address: Address): Promise<string[] | undefined> {
  const { view } = await drawScreen(address);
  const header = view.findComponent(TheTopSearchScreen);
  if (!header.exists() || !header.props().isScreen) return undefined;
  const faults: string[] = [];
  // What is sent before anything is chosen; the later steps are measured against it.
  const first = (await askedBy(() => header.vm.$emit("search", "")))[0]!.filters;

  await tap(view, "筛选");
  const before = shown(view);
  const names = await chooseAll(view);
  // Closes the panel without 确定, so the search that follows must still send the first values.
  await tap(view, "筛选");
  for (const { path, filters } of await askedBy(() => header.vm.$emit("search", "茶"))) {
    for (const name of names) if (filters[name] !== first[name]) faults.push(`${path} goes by ${name} at once`);
  }

  await tap(view, "筛选");
  // Reopening must show what counts, not the choices that were given up.
  if (String(shown(view)) !== String(before)) faults.push(`shows ${shown(view)}`);
  await chooseAll(view);
  for (const { path, filters } of await askedBy(() => tap(view, "确定"))) {
    // A value equal to the first one means that 确定 did not carry the choice into this request.
    for (const name of names) if (filters[name] === first[name]) faults.push(`${path} never goes by ${name}`);
  }

  await tap(view, "筛选");
  for (const { path, filters } of await askedBy(() => tap(view, "清空条件"))) {
    // Cleared text goes out as "" and a cleared switch as "0"; anything else has survived.
    for (const name of names) if (!["", "0"].includes(filters[name]!)) faults.push(`${path} still goes by ${name}`);
  }
  return faults;
}

test("what is chosen among the filters counts from 确定 on, until 清空条件, on every screen", async () => {
  const faults: Partial<Record<Address, string[]>> = {};
  for (const address of Object.keys(pages) as Address[]) {
    if (!("refresh" in pages[address])) continue;
    faults[address] = await tryOut(address);
    await stack.back();
  }
  // An empty list of faults is truthy and stays in, while screens that could not be tried gave
  // undefined and drop out.
  const judged = Object.entries(faults).filter(([, found]) => found);
  // Without a lower bound the test would also pass if no screen were recognised.
  expect(judged.length).toBeGreaterThan(40);
  expect(judged.filter(([, found]) => found.length)).toEqual([]);
});
