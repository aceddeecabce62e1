/*
 * Runs the update check and the installation against a stubbed fetch and a spied runtime, and
 * reads the outcome from the shared feedback state. Each case sets the server's reply first, then
 * calls the code and looks at the toast, the loading note or the calls that reached the runtime.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { runtime } from "@/platform/runtime";
import { check, update } from "./appUpdate";
import { feedback } from "./feedback";

const offer = { link: "https://example.com/包 1.wgt?a=1", note: "", version: "2" };
const reply = vi.fn<() => Response>();
/**
 * Replaced for the whole run, since a real restart would end it; the code looks the method up only
 * when it sets its timer, so it finds the spy.
 */
const restart = vi.spyOn(runtime, "restart").mockImplementation(() => {});
const install = vi.spyOn(runtime, "install");
const openInBrowser = vi.spyOn(runtime, "openInBrowser").mockImplementation(() => {});

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", async () => reply());
  // The toast outlives a case, and the quiet check expects none.
  feedback.toast = undefined;
});
afterEach(() => {
  vi.useRealTimers();
  // Without this the restart of one case would count in the next.
  vi.clearAllMocks();
  vi.unstubAllGlobals();
});

test.each([
  [{ isNeedUpdate: 1, type: "wgt", info: offer }, true, { type: "wgt", info: offer }, undefined],
  [{ isNeedUpdate: 0 }, true, undefined, "当前为最新版本无需更新"],
  [{}, false, undefined, undefined],
])("a check answered with %o, messages %s", async (info, tips, found, toast) => {
  reply.mockReturnValue(Response.json({ state: "success", info }));
  expect(await check(tips)).toEqual(found);
  expect(feedback.toast?.title).toBe(toast);
});

test.each([
  ["an empty link", "", 200, true, "抱歉升级包解析失败"],
  ["a package that is not there", offer.link, 404, true, "更新失败错误码:down-001"],
  ["a package that is refused", offer.link, 200, false, "更新失败错误码:install-001"],
  ["a newer package", offer.link, 200, true, "重启中"],
])("%s", async (_, link, status, accepted, toast) => {
  reply.mockReturnValue(new Response("package", { status }));
  install.mockResolvedValue(accepted);
  await update("wgt", link);
  expect([feedback.toast?.title, feedback.loading]).toEqual([toast, undefined]);
  // The restart waits 1000 ms after its message, so the fake clock has to pass that point before
  // the calls are counted.
  vi.advanceTimersByTime(1000);
  expect(restart).toHaveBeenCalledTimes(toast === "重启中" ? 1 : 0);
});

// One link is raw, the other encoded already. Encoding turns the latter's %E5 into %25E5, which is
// then put back to %E5, so both end up the same.
test.each([offer.link, "https://example.com/%E5%8C%85%201.wgt?a=1"])(
  "any other offer is opened in the browser, its address encoded once: %s",
  async (link) => {
    await update("apk", link);
    expect(openInBrowser).toHaveBeenCalledWith("https://example.com/%E5%8C%85%201.wgt?a=1");
  },
);
