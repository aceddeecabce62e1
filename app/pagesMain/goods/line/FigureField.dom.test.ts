import { mount } from "@vue/test-utils";
import { expect, test } from "vitest";
import { installControls } from "@/components/controls";
import { setStorageSync } from "@/trait";
import FigureField from "./FigureField.vue";

interface Case {
  props?: Partial<InstanceType<typeof FigureField>["$props"]>;
  /** Typed one after the other. */
  entries: string[];
  clears: boolean;
  told: object;
}

test.each<[string, Case]>([
  ["only touched", { entries: [], clears: true, told: {} }],
  ["only touched, and not cleared", { entries: [], clears: false, told: {} }],
  ["locked", { props: { disabled: true }, entries: [], clears: false, told: {} }],
  ["typed over", { entries: ["1", "12"], clears: true, told: { typed: [[1], [12]], left: [[12]] } }],
  ["typed and taken back", { entries: ["1", ""], clears: true, told: { typed: [[1], [18]] } }],
  ["emptied", { entries: [""], clears: false, told: { typed: [[18]] } }],
  [
    "emptied, where there need be no number",
    { props: { optional: true }, entries: [""], clears: false, told: { emptied: [[]] } },
  ],
])("a figure that is %s", async (_, { props, entries, clears, told }) => {
  setStorageSync("numAutoClear", clears ? "true" : "false");
  const view = mount(FigureField, {
    props: { value: 18, label: "金额", ...props },
    global: { plugins: [{ install: installControls }] },
  });
  const input = view.find("input");
  await input.trigger("focus");
  for (const entry of entries) await input.setValue(entry);
  await input.trigger("keypress", { key: "Enter" });
  await input.trigger("blur");
  const { typed, left, emptied } = view.emitted();
  expect(JSON.parse(JSON.stringify({ typed, left: left?.slice(-1), emptied }))).toEqual(told);
});
