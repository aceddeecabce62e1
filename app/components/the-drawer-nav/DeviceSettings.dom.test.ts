/*
 * Mounts the settings of the device and compares their rows, read as plain text, with what is kept
 * in storage. Storage is the state that views share: a second mount within one test shows what the
 * first one stored. Sheets are answered through `feedback`, without a sheet being drawn.
 */
import { flushPromises, mount } from "@vue/test-utils";
import { beforeEach, expect, test } from "vitest";
import { h } from "vue";
import { feedback } from "@/trait/feedback";
import { getStorageSync, removeStorageSync, setStorageSync } from "@/trait/storage";
import { installControls } from "../controls";
import DeviceSettings from "./DeviceSettings.vue";

// Storage outlives a mounted view, so without this the choices of one test would be the starting
// state of the next.
beforeEach(() => ["scanCodeMode", "scanOneByOne", "numAutoClear", "printMode", "printJd"].forEach(removeStorageSync));

function show(isAndroid = true) {
  const drawer = () => h("div", h(DeviceSettings, { isAndroid }));
  const view = mount(drawer, { global: { plugins: [{ install: installControls }] } });
  // Read anew at each call, so a test can compare before and after. Title and value run together,
  // as in "扫码模式原生"; a row with a switch ends in "on" or "off".
  const rows = () =>
    view.findAll(".menu-item").map((row) => {
      const toggle = row.find("[role=switch]");
      if (!toggle.exists()) return row.text();
      return `${row.text()} ${toggle.attributes("aria-checked") === "true" ? "on" : "off"}`;
    });
  // An `index` of undefined closes the sheet without a choice.
  const choose = async (title: string, index: number | undefined) => {
    await view
      .findAll("button")
      .find((row) => row.text().startsWith(title))!
      .trigger("click");
    feedback.sheet!.choose(index);
    await flushPromises();
  };
  return { view, rows, choose };
}

test("a phone where nothing is set yet", () => {
  expect(show().rows()).toEqual([
    "扫码模式原生",
    "连续扫码 off",
    "数值自动清空 on",
    "打印模式极速模式",
    "经典蓝牙 off",
  ]);
  // Off Android one of the five rows is missing.
  expect(show(false).rows()).toHaveLength(4);
});

test("switches and modes are kept on the phone, as texts", async () => {
  const { view, choose } = show();
  for (const toggle of view.findAll("[role=switch]")) await toggle.trigger("click");
  await choose("扫码模式", 1);
  expect(["scanOneByOne", "numAutoClear", "printJd", "scanCodeMode"].map((key) => getStorageSync(key))).toEqual([
    "true",
    "false",
    "true",
    "wx",
  ]);
  expect(show().rows()).toEqual(["扫码模式微信", "连续扫码 on", "数值自动清空 off", "打印模式极速模式", "经典蓝牙 on"]);
});

test("classic Bluetooth goes with the fast print mode, and its setting waits for it", async () => {
  setStorageSync("printJd", "true");
  const { rows, choose } = show();
  await choose("打印模式", undefined);
  expect(rows()).toHaveLength(5);
  await choose("打印模式", 1);
  // With the second mode the Bluetooth row goes, so only one row is left after the first three.
  // Its stored "true" is untouched, and the row comes back switched on.
  expect(rows().slice(3)).toEqual(["打印模式兼容模式"]);
  await choose("打印模式", 0);
  expect(rows().slice(3)).toEqual(["打印模式极速模式", "经典蓝牙 on"]);
});
