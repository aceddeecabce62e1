/*
 * Checks how server replies become results, toasts and login endings, and how the fields of a call
 * are signed. `fetch` is replaced by `server`, so each test sets a reply with `answerWith`, calls
 * the real request code and looks at the shared `feedback`. Timers are fake, which lets a test
 * step through the delay before `expired`. The token in storage is not reset between tests.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { feedback } from "./feedback";
import { getInfo, onLoginEnd, perfectDataObject, postByToken } from "./request";
import { setStorageSync } from "./storage";

const expired = vi.fn<() => void>();
const removed = vi.fn<(message: string) => void>();
const server = vi.fn<typeof fetch>();
/**
 * Builds a new `Response` for each call, because a body can be read only once. A string goes out
 * as it is, so "<html>" arrives as something that is not JSON.
 */
const answerWith = (body: unknown, status = 200) =>
  server.mockImplementation(
    async () => new Response(typeof body === "string" ? body : JSON.stringify(body), { status }),
  );

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", server);
  onLoginEnd({ expired, removed });
  feedback.toast = undefined;
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

const net = "您的网络开小差了";
// Each row is answered with status 500, so the body alone decides the result.
test.each([
  ["a success with a payload", { state: "success", info: { id: 1 } }, { ok: true, message: "" }, undefined],
  ["info before msg", { state: "success", info: "好", msg: "不" }, { ok: true, message: "好" }, undefined],
  ["an error, whatever the status", { state: "error", msg: "不行" }, { ok: false, message: "不行" }, undefined],
  ["another state", { state: "?" }, { ok: false, message: "" }, net],
  ["a page in place of a reply", "<html>", { ok: false, message: "" }, net],
])("post: %s", async (_, body, result, toast) => {
  answerWith(body, 500);
  expect(await postByToken("/a/b")).toMatchObject(result);
  expect(feedback.toast?.title).toBe(toast);
  expect(feedback.loading).toBeUndefined();
});

test("an ended login is dealt with once, without a further message", async () => {
  answerWith({ state: "error", code: "tokenExpire", info: "登录已过期" });
  expect(await getInfo("/index/count")).toBeUndefined();
  expect(feedback.toast?.title).toBe("登录已过期");
  // `expired` waits until the toast has had its time: nothing at 999 ms, the call at 1000.
  vi.advanceTimersByTime(999);
  expect(expired).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(expired).toHaveBeenCalledOnce();
  answerWith({ state: "error", isDel: 1, info: "账号已删除" });
  expect(await postByToken("/a/b")).toMatchObject({ ok: false, isTold: true });
  expect(removed).toHaveBeenCalledWith("账号已删除");
});

test.each([
  ["expired", { code: "tokenExpire", info: "登录已过期" }],
  ["removed", { isDel: 1, info: "账号已删除" }],
])("who has signed in anew is not sent away by a late reply to the login before: %s", async (_, end) => {
  setStorageSync("token", "before");
  answerWith({ state: "error", ...end });
  const late = postByToken("/a/b");
  // `postByToken` has already read "before" when storage changes, so the reply meets another token
  // than the one sent.
  setStorageSync("token", "now");
  expect(await late).toMatchObject({ ok: false, isTold: true });
  // Without this a wrongly scheduled `expired` would stay pending and go unnoticed.
  vi.runAllTimers();
  expect(feedback.toast).toBeUndefined();
  expect([expired, removed].flatMap(({ mock }) => mock.calls)).toEqual([]);
});

test("a record that cannot be loaded is always told", async () => {
  // An `info` of null is still an answer; only a reply without the key counts as a failure.
  answerWith({ state: "success", info: null });
  expect(await getInfo("/index/count")).toEqual({ info: null, extInfo: {} });
  answerWith({ state: "success" });
  expect(await getInfo("/index/count")).toBeUndefined();
  expect(feedback.toast?.title).toBe("数据获取失败");
  server.mockRejectedValue(new TypeError("no route"));
  // The lost call first shows the network toast, then `errText` replaces it.
  await getInfo("/index/count", {}, { errText: "客户获取失败" });
  expect(feedback.toast?.title).toBe("客户获取失败");
});

test("the path's own query joins the signed fields; the caller's record stays as it was", async () => {
  setStorageSync("token", "T");
  const params = { id: 1, on: true, none: undefined };
  // The query wins over the record, so id 1 becomes "2"; only the first "=" splits a pair, which
  // leaves "x=y" whole.
  const { link, dataObject } = perfectDataObject("/a/b?id=2&code=x=y", params);
  expect(link).toBe("/a/b");
  expect(dataObject).toMatchObject({ id: "2", code: "x=y", on: "true", none: "" });
  expect(dataObject.signature).toMatch(/^[0-9a-f]{32}$/);
  expect(params).toEqual({ id: 1, on: true, none: undefined });
});

test("a form names its login before all that may be long", async () => {
  setStorageSync("token", "T");
  answerWith({ state: "success" });
  // `postByToken` adds the token after `tab`; it leads the body only because its place is reserved
  // before the fields are copied.
  await postByToken("/a/b", { tab: "long" });
  expect(String(server.mock.lastCall?.[1]?.body)).toMatch(/^token=T&tab=long&/);
});
