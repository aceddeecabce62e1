import { beforeEach, expect, test, vi } from "vitest";
import { createLoadList, type Filters } from "./loadList";

/** Replies wait until the test lets them come, in any order. */
const asked: { fields: Record<string, string>; reply: (body: unknown) => Promise<void> }[] = [];
beforeEach(() => {
  asked.length = 0;
  vi.stubGlobal("fetch", (_: string, { body }: { body: URLSearchParams }) => {
    return new Promise((done, fail) => {
      asked.push({
        fields: Object.fromEntries(body),
        async reply(answer) {
          if (answer instanceof Error) fail(answer);
          else done(Response.json(answer));
          await new Promise((next) => setTimeout(next));
        },
      });
    });
  });
  return () => vi.unstubAllGlobals();
});

const rows = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => ({ id: from + i }));
const page = (from: number, to: number, count: unknown) => ({ state: "success", count, info: rows(from, to) });
const ids = (list: { getList: () => { id: number }[] }) => list.getList().map(({ id }) => id);
const pages = () => asked.map(({ fields }) => `${fields.page}/${fields.limit}`);

test("61 rows come in three pages, each asked for once", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists" });
  const filters: Filters = { keyword: "" };
  void list.init(filters);
  await asked[0]!.reply(page(1, 30, "61"));
  void list.loadListMore(filters);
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
  void list.loadListMore();
  expect([list.state.sawEnd, asked.length]).toEqual([true, 1]);
});

test("a late reply of an earlier search never shows", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists" });
  void list.init({ keyword: "a" });
  void list.init({ keyword: "b" });
  await asked[1]!.reply(page(1, 30, 40));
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
  void list.loadListMore(filters);
  expect(asked[1]!.fields.name).toBe("x");
});

test("a failure replaces the rows until the next reload", async () => {
  const list = createLoadList<{ id: number }>({ url: "/a/lists" });
  void list.init();
  await asked[0]!.reply(new TypeError("no route"));
  expect(list.state).toMatchObject({ loading: false, failed: true });
  void list.loadListMore();
  expect(asked).toHaveLength(1);
  void list.init();
  await asked[1]!.reply({ state: "success", info: [], count: 0 });
  expect(list.state).toMatchObject({ loading: false, failed: false, footer: "no-more" });
});

test("rows are found by value, whether an id came as number or text", async () => {
  const list = createLoadList<{ id: number | string; name?: string }>({ url: "/a/lists" });
  void list.init();
  await asked[0]!.reply(page(6, 8, 3));
  list.rplItemByField("id", "7", { id: 7, name: "new" });
  list.rmItemByField("id", "8");
  list.rmItemByField("id", "9");
  expect(list.getList()).toEqual([{ id: 6 }, { id: 7, name: "new" }]);
});
