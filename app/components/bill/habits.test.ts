/*
 * Tests what a new bill starts with: the remembered choice, or the first one when nothing is
 * remembered or the field is hidden. `begin` ties `useHabits` to a reactive bill and fields, and
 * `form.type` holds what was last taken. The watcher runs late, so a test awaits `nextTick` after
 * a change. `kept` is the state of the latest `begin`, through which a reload is played.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { nextTick, reactive } from "vue";
import { getStorageSync, removeStorageSync, setStorageSync } from "../../trait/storage";
import { useHabits } from "./habits";

/** What a reload would bring back. */
let kept: object;
vi.mock(import("../../trait/drafts"), async (load) => ({
  ...(await load()),
  keepPart: <T extends object>(_: string, state: T) => (kept = state) as T,
}));

const habit = { key: "saleTypeCfg", field: "saleType", caption: "销售类型", first: "xs" };
beforeEach(() => void removeStorageSync(habit.key));

function begin({ isShown = true } = {}) {
  const bill = reactive<{ state: "loading" | "ready" }>({ state: "loading" });
  const fields = reactive({ isShown });
  const habits = useHabits(bill, { getFieldShow: () => fields.isShown });
  const form = { type: "" };
  habits.startWith(habit, (choice) => {
    form.type = choice;
  });
  return { bill, fields, form, ...habits };
}

test.each([
  { remembered: "ls", isShown: true, counts: "ls" },
  { remembered: "ls", isShown: false, counts: "xs" },
  { remembered: undefined, isShown: true, counts: "xs" },
])("with $remembered remembered and the field shown: $isShown, $counts counts", ({ remembered, isShown, counts }) => {
  if (remembered) setStorageSync(habit.key, remembered);
  const { form, choiceOf } = begin({ isShown });
  expect([form.type, choiceOf(habit)]).toEqual([counts, counts]);
});

test("a bill follows a late configuration, but not what is chosen for others, until somebody chooses on it", async () => {
  setStorageSync(habit.key, "ls");
  const { fields, form, choose } = begin();
  fields.isShown = false;
  await nextTick();
  expect(form.type).toBe("xs");
  setStorageSync(habit.key, "xs");
  fields.isShown = true;
  await nextTick();
  expect(form.type).toBe("ls");

  choose(habit.key, "ls");
  fields.isShown = false;
  await nextTick();
  expect([form.type, getStorageSync(habit.key)]).toEqual(["ls", "ls"]);
});

test.each([
  ["keeps what was chosen on it", true, "ls"],
  ["gives up what the phone had remembered", false, "xs"],
])("a bill that a reload interrupts before its field is hidden %s", async (_, isChosen, type) => {
  setStorageSync(habit.key, "ls");
  const before = begin();
  if (isChosen) before.choose(habit.key, "ls");
  // Copied before the next `begin` replaces `kept`. The null that `choose` wrote survives JSON,
  // where undefined would be dropped.
  const left = JSON.parse(JSON.stringify(kept)) as object;

  const { bill, form } = begin({ isShown: false });
  Object.assign(kept, left);
  form.type = "ls";
  // The choice worked out for the hidden field is "xs" before and after the restoring, so only the
  // new state wakes the watcher. A null then leaves "ls" alone.
  bill.state = "ready";
  await nextTick();
  expect(form.type).toBe(type);
});
