/*
 * Plays the server for `createLoadList`: a replaced `fetch` records each request in `asked`, and
 * the test answers it when and in what order it likes. That makes overlapping loads, late replies
 * and rows that shift between pages repeatable. Checks look at the pages asked for, the rows kept
 * and the footer state.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createLoadList, type Filters } from "./loadList";

/** Replies wait until the test lets them come, in any order. */
const asked: { fields: Record<string, string>; reply: (body: unknown) => Promise<void> }[] = [];
beforeEach(() => {
  asked.length = 0;
  // The body is form data, so recorded fields are texts: page 2 is compared as "2".
  vi.stubGlobal("fetch", (_: string, { body }: { body: URLSearchParams }) => {
    return new Promise((done, fail) => {
      asked.push({
        fields: Object.fromEntries(body),
        async reply(answer) {
          if (answer instanceof Error) fail(answer);
          else done(Response.json(answer));
          // A timer runs after the pending promise steps, so the list has taken in the answer, and
          // may have sent its next request, before `reply` returns.
          await new Promise((next) => setTimeout(next));
        },
      });
    });
  });
  // Vitest runs a function returned here after the test; it also takes back a replaced
  // `navigator`.
  return () => vi.unstubAllGlobals();
});

/**
 * Both ends count: `rows(3, 5)` gives the ids 3, 4 and 5.
 */
const rows = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => ({ id: from + i }));
const page = (from: number, to: number, count: unknown) => ({ state: "success", count, info: rows(from, to) });
const ids = (list: { getList: () => { id: number }[] }) => list.getList().map(({ id }) => id);
const pages = () => asked.map(({ fields }) => `${fields.page}/${fields.limit}`);

test("61 rows come in three pages, each asked for once", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists" });
  const filters: Filters = { keyword: "" };
  // Not awaited, since the load cannot end before the test replies below.
  void list.init(filters);
  // The count comes as text and is turned into a number: 61 rows at 30 a page make 3 pages.
  await asked[0]!.reply(page(1, 30, "61"));
  void list.loadListMore(filters);
  // The call before has set `busy`, so this one asks for nothing.
  void list.loadListMore(filters);
  expect([list.state.footer, filters.page, filters.limit]).toEqual(["loading", 2, 30]);
  await asked[1]!.reply(page(31, 60, "61"));
  void list.loadListMore(filters);
  await asked[2]!.reply(page(61, 61, "61"));
  void list.loadListMore(filters);
  expect(pages()).toEqual(["1/30", "2/30", "3/30"]);
  expect([list.getList().length, list.state.footer]).toEqual([61, "no-more"]);
});

test("a single page shows no footer until its end was reached once", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists" });
  void list.init();
  await asked[0]!.reply(page(1, 30, 30));
  expect(list.state).toMatchObject({ pages: 1, sawEnd: false });
  // After the only page the next would be 2 of 1, so the footer is already "no-more"; this call
  // merely notes that the end was seen.
  void list.loadListMore();
  expect([list.state.sawEnd, asked.length]).toEqual([true, 1]);
});

test("a late reply of an earlier search never shows", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists" });
  void list.init({ keyword: "a" });
  void list.init({ keyword: "b" });
  await asked[1]!.reply(page(1, 30, 40));
  // The first load no longer has the current number, so neither its rows nor its count of 900 are
  // taken over.
  await asked[0]!.reply(page(901, 930, 900));
  expect(ids(list)[0]).toBe(1);
  void list.loadListMore();
  expect(asked[2]!.fields).toMatchObject({ keyword: "b", page: "2" });
});

test("a filter that is not confirmed does not get into the next page", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists" });
  const filters: Filters = { name: "x" };
  void list.init(filters);
  await asked[0]!.reply(page(1, 30, 60));
  filters.name = "y";
  // The request is built from the copy made at `init`; the object passed here only receives `page`
  // and `limit`.
  void list.loadListMore(filters);
  expect(asked[1]!.fields.name).toBe("x");
});

test("no row is skipped after others were taken out", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists", pageSize: 4 });
  void list.init();
  await asked[0]!.reply(page(1, 4, 10));
  list.rmItemByField("id", 2);
  // One row is gone, so the next page, 2, steps back by ceil(1 / 4) = 1 and page 1 is asked for
  // again. It brings only row 5 as new; a repeated page counts as short, so page 2 follows at once
  // with 6 to 9.
  void list.loadListMore();
  await asked[1]!.reply({ state: "success", count: 9, info: [{ id: 1 }, ...rows(3, 5)] });
  await asked[2]!.reply(page(6, 9, 9));
  expect([pages(), ids(list)]).toEqual([
    ["1/4", "1/4", "2/4"],
    [1, 3, 4, 5, 6, 7, 8, 9],
  ]);
});

test("no row is shown twice while others add theirs above it", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists", pageSize: 3, hasOwnIds: true });
  void list.init();
  await asked[0]!.reply(page(1, 3, 7));
  void list.loadListMore();
  // Page 2 now holds the rows already shown. None is new, so the load goes on to page 3 without
  // another call.
  await asked[1]!.reply(page(1, 3, 10)); // three are new by now
  await asked[2]!.reply(page(4, 6, 10));
  expect([pages(), ids(list)]).toEqual([
    ["1/3", "2/3", "3/3"],
    [1, 2, 3, 4, 5, 6],
  ]);
});

test("a list that was emptied row by row goes on with what is left", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists", pageSize: 2 });
  void list.init();
  await asked[0]!.reply(page(1, 2, 3));
  list.rmItemByField("id", 1);
  // No row is left, fewer than half a page of 2, so the list loads by itself. Two rows removed set
  // it back one page, from 2 to 1.
  list.rmItemByField("id", 2);
  await asked[1]!.reply(page(3, 3, 1));
  expect([ids(list), list.state.footer]).toEqual([[3], "no-more"]);
});

test("a failure replaces the rows until the next reload", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists" });
  void list.init();
  await asked[0]!.reply(new TypeError("no route"));
  expect(list.state).toMatchObject({ loading: false, failed: true });
  // `busy` stays set after a failure, so loading more does nothing; `init` does not look at it and
  // starts afresh.
  void list.loadListMore();
  expect(asked).toHaveLength(1);
  void list.init();
  await asked[1]!.reply({ state: "success", info: [], count: 0 });
  expect(list.state).toMatchObject({ loading: false, failed: false, footer: "no-more" });
});

test("without a network the rows stay, and the next page is asked for again", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists" });
  void list.init();
  await asked[0]!.reply(page(1, 30, 60));
  vi.stubGlobal("navigator", { onLine: false });
  // Can be awaited, as no request goes out that would need a reply. `busy` is released, so the
  // same page 2 can be asked for later.
  await list.loadListMore();
  expect([list.getList().length, list.state.failed, asked.length]).toEqual([30, false, 1]);
  vi.stubGlobal("navigator", { onLine: true });
  void list.loadListMore();
  await asked[1]!.reply(page(31, 60, 60));
  expect(list.getList()).toHaveLength(60);
});

test("rows are found by value, whether an id came as number or text", async () => {
  const list = createLoadList<{ id: number | string; name?: string }>({ url: "/a/lists" });
  void list.init();
  await asked[0]!.reply(page(6, 8, 3));
  // Values are compared loosely, so the text "7" finds the number 7.
  list.rplItemByField("id", "7", { id: 7, name: "new" });
  list.rmItemByField("id", "8");
  // No row has this id, so the list stays as it is.
  list.rmItemByField("id", "9");
  expect(list.getList()).toEqual([{ id: 6 }, { id: 7, name: "new" }]);
});
