/*
 * Mounts the component with two filled slots and reads which of its popups are shown after each
 * step. The toggles are called on the instance, while closing from beside the panel goes through a
 * click on the overlay.
 */
import { mount } from "@vue/test-utils";
import { expect, test } from "vitest";
import { nextTick } from "vue";
import { ENTRY } from "@/platform/screens/hooks";
import { installControls } from "../controls";
import TheTopCon from "./TheTopCon.vue";

test("one panel is open at a time, and one closed by a tap beside it opens again with one tap", async () => {
  const view = mount(TheTopCon, {
    slots: { drop1: "<p>filter</p>", drop2: "<p>sort</p>" },
    global: { plugins: [{ install: installControls }], provide: { [ENTRY as symbol]: { hooks: new Map() } } },
  });
  const shown = async () => {
    await nextTick();
    return view.findAllComponents({ name: "van-popup" }).map((popup) => popup.props("show"));
  };
  view.vm.toggleDrop1();
  expect(await shown()).toEqual([true, false]);
  view.vm.toggleDrop2();
  expect(await shown()).toEqual([false, true]);
  // The second panel is the open one here, and its overlay comes last in the tree.
  await view.findAll(".van-overlay").at(-1)!.trigger("click");
  expect(await shown()).toEqual([false, false]);
  // If the tap on the overlay had left the second panel marked as open, this call would close it
  // instead.
  view.vm.toggleDrop2();
  expect(await shown()).toEqual([false, true]);
  view.vm.toggleDrop2();
  expect(await shown()).toEqual([false, false]);
});
