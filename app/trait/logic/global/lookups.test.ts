import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { feedback } from "../../feedback";
import { getStorageSync, removeStorageSync, setStorageSync } from "../../storage";
import {
  getGoodsByCode,
  getGpTypeState,
  getLoginUser,
  getNumber,
  getSysCfg,
  getUser,
  initPageType,
  isOpenBSn,
} from "./lookups";

const server = vi.fn<(path: string, fields: Record<string, string>) => object>();
beforeEach(() => {
  server.mockReset();
  vi.stubGlobal("requestAnimationFrame", (step: () => void) => setTimeout(step));
  vi.stubGlobal("fetch", async (link: string, { body }: { body: URLSearchParams }) =>
    Response.json(server(link.slice(link.indexOf("/api") + 4), Object.fromEntries(body))),
  );
});
afterEach(() => void vi.unstubAllGlobals());

test("a fetched configuration counts at once, a refused one changes nothing", async () => {
  server.mockReturnValueOnce({ state: "success", info: { enable_batch: "1", sym: "$" } });
  expect(await isOpenBSn()).toEqual({ isBatch: true, isSn: false, isQuality: false, isCanPrintsLabelNew: false });
  server.mockReturnValueOnce({ state: "error", info: "无权限" });
  expect(await getSysCfg()).toBeUndefined();
  expect(feedback.toast?.title).toBe("无权限");
  expect(getStorageSync("sysCfg")).toEqual({ enable_batch: "1", sym: "$" });
});

test("a number comes with its token, or with an empty one", async () => {
  server.mockReturnValueOnce({ state: "success", info: { number: "XSD1", new_token: "t" } });
  expect(await getNumber("XSD")).toEqual({ number: "XSD1", newToken: "t" });
  server.mockReturnValueOnce({ state: "success", info: { number: "XSD2" } });
  expect(await getNumber("XSD")).toEqual({ number: "XSD2", newToken: "" });
  expect(server).toHaveBeenLastCalledWith("/number/get", expect.objectContaining({ module: "XSD" }));
});

test("what is posted", async () => {
  server.mockReturnValue({ state: "success", info: { num: 0 } });
  await getGpTypeState("g");
  await getGpTypeState("p");
  await getGoodsByCode({ type: 4, code: "690", warehouse: 1, person: "", saleType: "xs" });
  expect(server.mock.calls.map(([, fields]) => fields.type)).toEqual(["1", "2", "4"]);
  expect(server.mock.lastCall?.[1]).not.toHaveProperty("isPackdis");
});

test("an address switches a list to choosing", () => {
  expect([{ pageType: "choose" }, { pageType: "edit" }, {}].map(initPageType)).toEqual(["choose", "", ""]);
});

test("the head of the screens shows the user, or the application", () => {
  removeStorageSync("token");
  expect(getUser()).toMatchObject({ userId: 0, userImg: "/static/images/logo.png" });
  setStorageSync("token", "t");
  setStorageSync("userId", 7);
  expect([getLoginUser(), getUser()]).toEqual([undefined, undefined]);
  setStorageSync("userName", "小王");
  expect(getUser()).toMatchObject({ userId: 7, userName: "小王", userImg: "/static/images/logo.png" });
});
