/*
 * Mounts the prompt on the real document and works it as a user would: typing, pressing buttons by
 * their text, tapping beside it. `show` opens it once and hands back the means to open it again,
 * since several rules concern what lasts from one opening to the next. Confirmed values are read
 * from the emitted events; reference prices come from a replaced `getReference`.
 */
import { enableAutoUnmount, flushPromises, mount } from "@vue/test-utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ENTRY } from "@/platform/screens";
import { feedback } from "@/trait/feedback";
import { removeStorageSync, setStorageSync } from "@/trait/storage";
import { installControls } from "../controls";
import ThePrompt from "./ThePrompt.vue";

/**
 * `vi.mock` is moved above the imports, so the function it uses must be created there too.
 */
const getReference = vi.hoisted(() => vi.fn());
// Only `getReference` is replaced; the rest of the module stays real.
vi.mock("@/trait/logic/global", async (original) => ({ ...(await original<object>()), getReference }));

// The views hang on `document.body`; one left over would disturb later tests that look at the
// focus or the text of the page.
enableAutoUnmount(afterEach);
beforeEach(() => {
  removeStorageSync("numAutoClear");
  // Also drops answers that were queued with `mockResolvedValueOnce` but not used.
  getReference.mockReset();
});

type Opening = Parameters<InstanceType<typeof ThePrompt>["open"]>;

async function show(props: InstanceType<typeof ThePrompt>["$props"], ...given: Opening) {
  const view = mount(ThePrompt, {
    attachTo: document.body,
    props,
    global: { plugins: [{ install: installControls }], provide: { [ENTRY as symbol]: { hooks: new Map() } } },
  });
  const open = async (...start: Opening) => {
    view.vm.open(...start);
    await flushPromises();
  };
  await open(...given);
  return {
    open,
    input: view.find("input"),
    // The start of the text is enough, so a button that shows more after its name is found as
    // well.
    press: async (text: string) => {
      await view
        .findAll("button")
        .find((button) => button.text().startsWith(text))!
        .trigger("click");
      await flushPromises();
    },
    tapBeside: async () => {
      await view.find(".van-overlay").trigger("click");
      await flushPromises();
    },
    confirmed: () => (view.emitted("confirm") ?? []).map(([value]) => value),
    isOpen: () => view.find(".van-dialog").isVisible(),
  };
}

// Steps other than "focus" and "blur" are typed as the whole content, and "" empties the field.
// With clearing on, the second focus holds the 7 just typed, so emptying gives "7"; with clearing
// off the opening value 5 comes back.
test.each([
  ["an emptied field confirms what it held", 5, "true", ["focus", ""], "5"],
  ["what was typed last is held, too", 5, "true", ["focus", "7", "blur", "focus", ""], "7"],
  ["without clearing on focus the opening value is held", 5, "false", ["focus", "7", "blur", "focus", ""], "5"],
  ["nothing stays nothing", undefined, "true", ["focus", "blur"], ""],
])("%s", async (_, start, numAutoClear, steps, value) => {
  setStorageSync("numAutoClear", numAutoClear);
  const { input, press, confirmed, isOpen } = await show({ type: "digit" }, start);
  for (const step of steps) {
    if (step === "focus" || step === "blur") await input.trigger(step);
    else await input.setValue(step);
  }
  await press("确定");
  expect(confirmed()).toEqual([value]);
  expect(isOpen()).toBe(false);
});

test("each opening is ready for typing", async () => {
  const { open, press } = await show({ type: "digit" }, 5);
  // `show` has already opened it with 5, so the first round repeats the same value and the second
  // changes it; both must focus the field. The placeholder shows that the focused field belongs to
  // this opening.
  for (const start of [5, 6]) {
    await open(start);
    expect(document.activeElement?.getAttribute("placeholder")).toBe(String(start));
    await press("取消");
  }
});

test("a tap beside it closes it, and nothing is confirmed", async () => {
  const { tapBeside, confirmed, isOpen } = await show({}, 5);
  await tapBeside();
  expect([confirmed(), isOpen()]).toEqual([[], false]);
});

test("with confirmClose off it stays until its opener closes it", async () => {
  const { press, confirmed, isOpen } = await show({ confirmClose: false }, "红");
  await press("确定");
  expect([confirmed(), isOpen()]).toEqual([["红"], true]);
  await press("取消");
  expect(isOpen()).toBe(false);
});

test("a reference price is picked with one tap; what it is asked for outlives an opening without it", async () => {
  // The first request finds no prices, the second finds one with an empty value, which is
  // confirmed as "0".
  getReference.mockResolvedValueOnce({ list: [] }).mockResolvedValueOnce({ list: [{ name: "最近售价", val: "" }] });
  const { open: openAgain, press, confirmed } = await show({ isPriceRecent: true }, 8, { chooseType: 1, goods: 7 });
  await press("参考价");
  expect(feedback.toast?.title).toBe("暂无参考价");
  await press("取消");
  // Opened without the second argument: the request below still carries type 1 and goods 7 from
  // the first opening.
  await openAgain(9);
  await press("参考价");
  expect(getReference).toHaveBeenLastCalledWith(expect.objectContaining({ type: 1, id: 7, warehouse: "" }));
  await press("最近售价");
  expect(confirmed()).toEqual(["0"]);
});

test("prices that were asked for one line do not come up over another", async () => {
  // Replaced by the promise's own resolver as soon as that promise is made, so the test decides
  // when the prices arrive.
  let answer = (_found: object) => {};
  getReference.mockReturnValueOnce(new Promise((done) => (answer = done)));
  const { open: openNext, press } = await show({ isPriceRecent: true }, 8, { goods: 7 });
  await press("参考价");
  await press("取消");
  await openNext(9, { goods: 8 });
  // The prices for goods 7 arrive while the prompt is open for goods 8. The flush gives them time
  // to appear, so their absence means that they were dropped.
  answer({ list: [{ name: "七号的售价", val: 5 }] });
  await flushPromises();
  expect(document.body.textContent).not.toContain("七号的售价");
});
