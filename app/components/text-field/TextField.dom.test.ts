/*
 * Drives the text field through focus, typing, blur and clicks, and compares the text in the box
 * with the events it emits. Many number tests turn on one state: while focused, the box may be
 * empty with the old value waiting as its placeholder, and the blur decides which of the two
 * counts. Stored settings steer the field, so they are removed before each test and written before
 * the mount where a test needs them.
 */
import { mount } from "@vue/test-utils";
import { beforeEach, expect, test } from "vitest";
import { nextTick } from "vue";
import { removeStorageSync, setStorageSync } from "@/trait/storage";
import { installControls } from "../controls";
import TextField from "./TextField.vue";

beforeEach(() => {
  removeStorageSync("numAutoClear");
  removeStorageSync("sysCfg");
});

/**
 * The props stay as given: an emitted update:modelValue is not fed back, so a test that needs an
 * answer from the parent calls setProps itself.
 */
function show(props: InstanceType<typeof TextField>["$props"]) {
  const view = mount(TextField, { props, global: { plugins: [{ install: installControls }] } });
  const input = view.find("input");
  const heard = (event: string) => (view.emitted(event) ?? []).map(([value]) => value);
  return { view, input, heard };
}

test("a number field empties for typing and takes its value back when it is left empty", async () => {
  const { input, heard } = show({ modelValue: 8, type: "digit", placeholder: "数量" });
  await input.trigger("focus");
  expect([input.element.value, input.element.placeholder]).toEqual(["", "8"]);
  // Emptying on focus is for the eye only; a change here would hand the parent an empty quantity.
  expect(heard("change")).toEqual([]);
  await input.trigger("blur");
  expect([input.element.value, input.element.placeholder]).toEqual(["8", "数量"]);
  expect([heard("update:modelValue"), heard("change")]).toEqual([["8"], ["8"]]);
});

test("a value that comes while a number field waits for its first digit does not mix with it", async () => {
  const { view, input } = show({ modelValue: 100, type: "digit" });
  await input.trigger("focus");
  await view.setProps({ modelValue: 104 });
  expect([input.element.value, input.element.placeholder]).toEqual(["", "104"]);
  await input.trigger("blur");
  expect(input.element.value).toBe("104");
});

test("the sign key turns what is typed, and a sign without a number gives the old value back", async () => {
  const { view, input, heard } = show({ modelValue: 8, type: "digit", decimalFlag: "1" });
  const key = view.find(".sign-key");
  await input.trigger("focus");
  await key.trigger("click");
  expect(input.element.value).toBe("-");
  await input.setValue("-1.");
  // Turned twice, "-1." becomes "1." and then "-1." again: the point at the end survives because
  // the sign is changed on the text, not on a number.
  await key.trigger("click");
  await key.trigger("click");
  expect(input.element.value).toBe("-1.");
  await input.setValue("-");
  await input.trigger("blur");
  expect([input.element.value, heard("change").at(-1)]).toEqual(["8", "8"]);
});

test.each([{ decimalFlag: "0" as const }, { readonly: true }, { disabled: true }])(
  "no sign key stands beside an amount with %o",
  (props) => {
    // The row is spread last, so its decimalFlag "0" replaces the "1".
    const { view } = show({ type: "digit", decimalFlag: "1", ...props });
    expect(view.find(".sign-key").exists()).toBe(false);
  },
);

test("the clear icon empties once, and the old value is forgotten", async () => {
  const { view, input, heard } = show({ modelValue: 8, type: "digit", clearable: true });
  await input.trigger("focus");
  await input.setValue("9");
  // Vant's clear icon listens for touchstart, not click.
  await view.find(".van-field__clear").trigger("touchstart");
  await nextTick();
  await input.trigger("blur");
  expect(heard("change")).toEqual(["9", ""]);
  expect(input.element.value).toBe("");
});

// In the first row the setting keeps the value; in the others it would allow emptying, but the
// type, readonly or disabled rules it out.
test.each([
  [{ type: "digit" as const, modelValue: 8 }, "false"],
  [{ type: "text" as const, modelValue: 8 }, "true"],
  [{ type: "digit" as const, modelValue: 8, readonly: true }, "true"],
  [{ type: "digit" as const, modelValue: 8, disabled: true }, "true"],
])("%o with numAutoClear %s keeps its value on focus", async (props, numAutoClear) => {
  setStorageSync("numAutoClear", numAutoClear);
  const { input } = show(props);
  await input.trigger("focus");
  expect(input.element.value).toBe("8");
});

test("what the places of the company do not allow never reaches the screen, nor stays in the box", async () => {
  setStorageSync("sysCfg", { price_decimal_digits: "2" });
  const { input, heard } = show({ modelValue: "12.34", type: "digit", decimalType: "price" });
  await input.setValue("12.345");
  // The kept 12.34 equals the prop, so no changed prop redraws the box; the field has to put the
  // text back itself.
  await nextTick();
  expect(input.element.value).toBe("12.34");
  expect(heard("update:modelValue")).toEqual(["12.34"]);
});

test("a tap on a read-only or disabled field is heard: choosers hang on it", async () => {
  const { view, heard } = show({ readonly: true });
  await view.find("input").trigger("click");
  expect(heard("click")).toHaveLength(1);
  await view.setProps({ disabled: true });
  // A disabled input gets no clicks, so this one goes to the root element.
  view.element.click();
  expect(heard("click")).toHaveLength(2);
});

test("a required field that is left empty shows it until something is typed", async () => {
  const { view, input } = show({ required: true, placeholder: "请输入名称" });
  const isMissing = () => view.classes().includes("missing");
  expect(isMissing()).toBe(false);
  await input.trigger("focus");
  await input.trigger("blur");
  expect(isMissing()).toBe(true);
  await input.setValue("茶");
  expect(isMissing()).toBe(false);
  // Emptied from outside is not left empty by the user, so the mark stays away.
  await view.setProps({ modelValue: "茶" });
  await view.setProps({ modelValue: "" }); // for the next record
  expect(isMissing()).toBe(false);
});

test("a long line has no breaks: Enter confirms, and pasted ones become spaces", async () => {
  const { view, heard } = show({ type: "line" });
  const box = view.find("textarea");
  // Without cancelable, preventDefault would have no effect and defaultPrevented would stay false.
  const enter = new KeyboardEvent("keypress", { key: "Enter", cancelable: true });
  box.element.dispatchEvent(enter);
  await box.setValue("杭州\n西湖");
  expect([enter.defaultPrevented, heard("confirm"), heard("change")]).toEqual([true, [""], ["杭州 西湖"]]);
});
