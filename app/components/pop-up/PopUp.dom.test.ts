/*
 * Mounts a small screen with three popups and follows the focus and the `inert` marks as they
 * open, stack and close. Module-level refs drive the popups, and two helpers reduce the page to
 * the name of the focused element and a list of what is out of reach.
 */
import { mount } from "@vue/test-utils";
import { expect, test } from "vitest";
import { defineComponent, nextTick, ref } from "vue";
import { installControls } from "../controls";
import PopUp from "./PopUp.vue";

const isDrawer = ref(false);
const isSheet = ref(false);
const isPanel = ref(false);
const Screen = defineComponent({
  components: { PopUp },
  setup: () => ({ isDrawer, isSheet, isPanel }),
  template: `
    <div class="layer">
      <header><input /><button /></header>
      <PopUp v-model:show="isPanel" name="筛选" position="top" />
      <PopUp v-model:show="isDrawer" name="清风抽纸" position="bottom" closeable><a href="#">单价</a></PopUp>
      <PopUp v-model:show="isSheet" name="批量单价" position="bottom" />
      <main class="screen-body"><p /></main>
      <footer inert />
    </div>`,
});

const focused = () => document.activeElement!.getAttribute("aria-label");
/** One that was closed is out of reach, too, while it slides away. */
const outOfReach = () =>
  [...document.querySelectorAll("[inert]")].map((each) => each.getAttribute("aria-label") ?? each.localName).join(" ");
/**
 * Focus and marks are set only after rendering, so each step waits for a tick before anything is
 * compared.
 */
async function set(shown: typeof isDrawer, isOpen: boolean) {
  shown.value = isOpen;
  await nextTick();
}

test("a popup is told by its name, takes the focus and keeps the rest out of reach, until it gives both back", async () => {
  // Elements take the focus only within the document, hence `attachTo`. The real transition is
  // needed to see a closed popup that is still sliding away.
  const view = mount(Screen, {
    attachTo: document.body,
    global: { plugins: [{ install: installControls }], stubs: { transition: false } },
  });
  const opener = view.find<HTMLElement>("header button").element;
  opener.focus();
  await set(isDrawer, true);
  // The screen body is held by its parts, so its `p` appears here instead of `main`.
  expect([focused(), outOfReach()]).toEqual(["清风抽纸", "header p footer"]);

  await set(isSheet, true);
  // Of two open popups only the latest stays within reach; the drawer below it is held like the
  // rest.
  expect([focused(), outOfReach()]).toEqual(["批量单价", "header 清风抽纸 p footer"]);
  await set(isSheet, false);
  expect([focused(), outOfReach()]).toEqual(["清风抽纸", "header 批量单价 p footer"]);

  await view.find('[role="dialog"] [aria-label="关闭"]').trigger("click");
  expect(isDrawer.value).toBe(false);
  // The footer was inert from the start, so closing the last popup must not free it.
  expect([document.activeElement, outOfReach()]).toEqual([opener, "footer"]);

  // The bar over a panel closes it again; and no keyboard comes up because something was closed.
  view.find<HTMLElement>("input").element.focus();
  await set(isPanel, true);
  // A popup from the top holds only what comes after it, which leaves the header, and with it the
  // input, within reach.
  expect([focused(), outOfReach()]).toEqual(["筛选", "清风抽纸 批量单价 p footer"]);
  await set(isPanel, false);
  // Giving the focus back to an input would bring up the keyboard.
  expect(document.activeElement).not.toBe(view.find("input").element);
  await set(isDrawer, true);
  // Leaving the screen with a popup still open has to clear its marks too.
  view.unmount();
  expect(outOfReach()).toBe("");
});
