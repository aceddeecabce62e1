/*
 * Runs a question and a sheet through the same two rounds of opening and closing, and looks at the
 * focus and at `inert` after both steps.
 */
import { mount } from "@vue/test-utils";
import { expect, test } from "vitest";
import { defineComponent, nextTick } from "vue";
import { _act, _cfm, closeFeedback } from "@/trait/feedback";
import { installControls } from "../controls";
import FeedbackHost from "./FeedbackHost.vue";

const App = defineComponent({
  components: { FeedbackHost },
  template: `<div class="layer"><div class="screen"><button /></div></div><FeedbackHost />`,
});

test.each([
  ["a question", () => _cfm("确定删除吗?")],
  ["a sheet", () => _act(["编辑", "删除"], [1, 2])],
])("%s takes the focus, keeps the screens out of reach, and gives both back", async (_, ask) => {
  // An element outside the document cannot hold the focus, hence `attachTo`.
  const view = mount(App, {
    attachTo: document.body,
    global: { plugins: [{ install: installControls }], stubs: { transition: false } },
  });
  const opener = view.find("button").element;
  const isOutOfReach = () => !!opener.closest("[inert]");
  // The first one is made for its question, a later one stands there already.
  for (let turn = 0; turn < 2; turn++) {
    opener.focus();
    // Not awaited yet: the answer comes with `closeFeedback`, so waiting here would hang.
    const answer = ask();
    await nextTick();
    expect([document.activeElement?.getAttribute("role"), isOutOfReach()]).toEqual(["dialog", true]);
    closeFeedback();
    await answer;
    // The answer may settle before the host is redrawn, so the focus is looked at one tick later.
    await nextTick();
    expect([document.activeElement, isOutOfReach()]).toEqual([opener, false]);
  }
  view.unmount();
});
