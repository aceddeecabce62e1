/*
 * Mounts the number box with a parent that writes each update back, then compares what it emits
 * and shows. One table covers the buttons, another the typing, and a test between them covers a
 * box whose input is read-only.
 */
import { mount } from "@vue/test-utils";
import { expect, test } from "vitest";
import NumberBox from "./NumberBox.vue";

type Props = InstanceType<typeof NumberBox>["$props"];

function show(props: Props) {
  // Without this write-back the box would keep its first number, and typing in several steps could
  // not be followed. The case's own props come last and so win.
  const view = mount(NumberBox, {
    props: { "onUpdate:modelValue": (modelValue) => view.setProps({ modelValue }), ...props },
  });
  const [minus, plus] = view.findAll("button");
  return {
    view,
    input: view.find("input"),
    minus: minus!,
    plus: plus!,
    // `emitted` gives undefined for an event that never came; an empty list lets both cases be
    // compared alike.
    heard: (name: string) => view.emitted(name) ?? [],
  };
}

// Plain floating point would make 1.1 - 1 into 0.10000000000000009, so 0.1 shows that steps are
// exact. From 0.5 the step down ends at 0, since no `min` is given. An empty list means no change,
// though the click is still heard.
test.each<[Props, "minus" | "plus", number[]]>([
  [{ modelValue: 1.1 }, "minus", [0.1]],
  [{ modelValue: "0.2" }, "plus", [1.2]],
  [{ modelValue: 0.5 }, "minus", [0]],
  [{ modelValue: 1, min: 1 }, "minus", []],
  [{ modelValue: 0, min: -900000 }, "minus", [-1]],
  [{ modelValue: 3, disabled: true }, "plus", []],
])("%o after %s: %j", async (props, type, values) => {
  const { heard, ...buttons } = show(props);
  await buttons[type].trigger("click");
  expect(heard("change")).toEqual(values.map((value) => [{ value, type }]));
  expect(heard("click")).toHaveLength(1);
});

test("a box that only shows leaves the number to its owner, below its least, too", async () => {
  // The number stands at its least already, yet minus is told: the owner decides, and no update is
  // emitted.
  const { minus, plus, input, heard } = show({ modelValue: 1, min: 1, readonlyInput: true, emptyEmit: true });
  for (const part of [minus, plus, input]) await part.trigger("click");
  expect(["minus", "plus", "inputClick", "click", "update:modelValue"].map((name) => heard(name).length)).toEqual([
    1, 1, 1, 3, 0,
  ]);
  expect(input.element.readOnly).toBe(true);
});

// An emptied box tells nothing and gets its 8 back on blur, unless `emptyEmit` is set. A 1 below
// the least of 2 ends as 2.
test.each<[Props, string[], unknown[], string]>([
  [{ modelValue: 1 }, ["1.", "1.5"], [1, 1.5], "1.5"],
  [{ modelValue: 8 }, [""], [], "8"],
  [{ modelValue: 8, emptyEmit: true }, [""], [""], ""],
  [{ modelValue: 8, min: 2 }, ["1"], [2], "2"],
  [{ modelValue: 8 }, ["-3"], [3], "3"],
  [{ modelValue: 8, min: -10 }, ["-", "-3"], [-3], "-3"],
  [{ modelValue: 8 }, ["x"], [], "8"],
])("%o, typed %j: tells %j and shows %s", async (props, texts, values, shown) => {
  const { input, heard } = show(props);
  await input.trigger("focus");
  for (const text of texts) {
    await input.setValue(text);
    // While typing, "x" and the minus of "-3" vanish if no `min` is given; with -10 the
    // replacement "$&" puts the minus back. A minus alone does not match and has to stay, or no
    // negative number could be begun.
    expect(input.element.value).toBe(text.replace(/x|-(?=3$)/g, props.min ? "$&" : ""));
  }
  await input.trigger("blur");
  expect(heard("change").map(([change]) => (change as { value: unknown }).value)).toEqual(values);
  expect(input.element.value).toBe(shown);
});
