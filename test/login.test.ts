/*
 * Drives the login screen against a test shop and checks what a login leaves in the phone's
 * storage, what goes away with it, and what happens when requests fail, come late or lose their
 * replies. Tests sign in and out through the screens with submit and leave, while stored, sent and
 * posted look behind them. A faked or lost reply has to be set up before the step that asks for
 * it, so the order of these lines matters.
 */
import { beforeEach, expect, test } from "vitest";
import {
  address,
  loseReply,
  meet,
  open,
  page,
  posted,
  quiet,
  sent,
  shop,
  store,
  stored,
  told,
  top,
  usePhone,
} from "./phone";
import { holdToasts } from "./toasts";
import { password } from "./shop";

/**
 * Defined in the page by the init script of the late-read test; declared here because the callback
 * given to evaluate is type-checked in this file but runs in the browser.
 */
declare const readLogin: () => void;

usePhone();

const printed: string[] = [];
beforeEach(async () => {
  printed.length = 0;
  page.on("console", (message) => printed.push(message.text()));
  await page.goto(shop.address);
});

async function submit(user: string, word = password) {
  await page.getByPlaceholder("请输入用户名").fill(user);
  await page.getByPlaceholder("请输入密码").fill(word);
  await page.getByRole("button", { name: "立即登录" }).tap();
}

/** By the drawer behind the user's picture. */
async function leave() {
  await top().locator(".top-user").tap();
  await top().getByText("安全退出").tap();
  await page.getByRole("button", { name: "确定" }).tap();
}

test("signs in: three posts in order, then the home page with the names", async () => {
  // With the toasts held the app is still on the login screen when the button is tapped again;
  // only passToasts lets it go on to the home page.
  const passToasts = await holdToasts(page);
  await submit("demo");
  await told("登录成功");
  expect(posted.map(({ path }) => path)).toEqual(["/login/does", "/app/getRoot", "/sys_cfg/get"]);
  expect(posted.map(({ form }) => "token" in form)).toEqual([false, true, true]);
  await page.getByRole("button", { name: "立即登录" }).tap(); // counts no more
  await passToasts();
  await expect.poll(address).toBe("/pages/index/index");
  await top().getByText("陈老板").waitFor();
  expect(sent("/login/does")).toHaveLength(1);
});

test("a wrong password is told and stores no login", async () => {
  await submit("demo", "wrong");
  await told("账号或密码错误");
  expect(await stored("token")).toBeNull();
  expect(await address()).toBe("/pagesBase/login/index");
});

test("a remembered password comes back after logout, and lies in no ordinary storage and no log; no figures stay", async () => {
  await page.getByText("记住密码").tap();
  await submit("demo");
  await expect.poll(address).toBe("/pages/index/index");
  await leave();
  await expect.poll(address).toBe("/pagesBase/login/index");
  await expect.poll(() => page.getByPlaceholder("请输入密码").inputValue()).toBe(password);
  expect(await page.getByPlaceholder("请输入用户名").inputValue()).toBe("demo");
  // Both storages are joined into one string, so the password would be found in any key or value,
  // as would a "known:" entry, which may not outlive the logout.
  const everything = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }));
  expect(everything + printed.join()).not.toContain(password);
  expect(everything).not.toContain("known:");
});

test("after an expired login the next user holds nothing of the first", async () => {
  await submit("clerk");
  await expect.poll(address).toBe("/pages/index/index");
  expect(await stored("rootList")).toContainEqual({ name: "sale_add" });
  await page.route("**/api/logout/does", (route) =>
    route.fulfill({ json: { state: "error", code: "tokenExpire", info: "登录已过期" } }),
  );
  await leave();
  await told("登录已过期");
  await expect.poll(address).toBe("/pagesBase/login/index");

  // The rights of the second user fail to arrive. Had the first user's rootList stayed, keeper
  // would now hold sale_add.
  await page.route("**/api/app/getRoot", (route) => route.fulfill({ json: { state: "error", info: "稍后再试" } }));
  await submit("keeper");
  await told("稍后再试");
  expect(await stored("rootList")).toBeNull();
  expect(await stored("sysCfg")).toBeNull();
  expect(await address()).toBe("/pagesBase/login/index");
});

test("a question that stands open when the login ends does not stand over the next one", async () => {
  // end gets its real function as soon as the promise is made, because the executor runs at once;
  // calling it lets the waiting update reply go out with an expired login.
  let end = () => {};
  const isOver = new Promise<void>((done) => (end = done));
  await meet("App/checkUpdate", async (route) => {
    await isOver;
    await route.fulfill({ json: { state: "error", code: "tokenExpire", info: "登录已过期" } });
  });
  await submit("demo");
  await expect.poll(address).toBe("/pages/index/index");
  await top().locator(".top-user").tap();
  await top().getByText("安全退出").tap();
  const question = page.getByText("确定退出吗?");
  await question.waitFor();
  end();
  await expect.poll(address).toBe("/pagesBase/login/index");
  await question.waitFor({ state: "hidden" });
});

test("rights that were lost on their way come with the next start, on a PC with the next question", async () => {
  for (const path of ["app/getRoot", "sys_cfg/get"]) {
    await meet(path, loseReply);
    await submit("clerk");
    await told("您的网络开小差了");
    expect(await stored("rootList")).toBeNull();
    // Going straight to another hash of the same address would not load the app anew, so
    // about:blank comes between.
    await page.goto("about:blank");
    await page.goto(`${shop.address}#/pages/index/index`);
    await top().getByText("销售").first().waitFor();
    expect(await stored("rootList")).toContainEqual({ name: "sale_add" });
    await leave();
    await expect.poll(address).toBe("/pagesBase/login/index");
  }

  const ask = await shop.login("clerk");
  // The wait is set up before the screen opens, or the reply with the code could pass unseen.
  const shown = page.waitForResponse("**/login/pcCode");
  await open("/pagesBase/login/pc");
  const { code } = ((await (await shown).json()) as { info: { code: string } }).info;
  await ask("/login/scan", { code, op: "scan" });
  await page.getByText("请在手机上确认登录").waitFor();
  // Both the reply that brings the confirmed login and the one with the rights are lost, so the PC
  // screen must recover from each by asking again.
  for (const path of ["login/pcState", "app/getRoot"]) await meet(path, loseReply);
  await ask("/login/scan", { code, op: "cfm" });
  await expect.poll(address).toBe("/pages/index/index");
  expect(await stored("rootList")).toContainEqual({ name: "sale_add" });
});

test("everybody finds his own home page, and the functions that he has chosen", async () => {
  const arrange = { app_model: 1, funList: [{ name: "盘点", page: "/pagesOther/roomCheck/lists" }], module_dbsx: "1" };
  const home = async () => [await stored("app_model"), await stored("funList"), await stored("module_dbsx")];
  // clerk comes twice: the first round finds nothing and stores arrange before leaving, the third
  // must find it again, and keeper in between must not see it.
  for (const [user, own] of [
    ["clerk", undefined],
    ["keeper", undefined],
    ["clerk", Object.values(arrange)],
  ] as const) {
    await submit(user);
    await expect.poll(address).toBe("/pages/index/index");
    expect([user, await home()]).toEqual([user, own ?? [null, null, null]]);
    if (user === "clerk") await store(arrange);
    await leave();
    await expect.poll(address).toBe("/pagesBase/login/index");
  }
});

test("a user who was removed confirms and is signed out", async () => {
  await submit("keeper");
  await expect.poll(address).toBe("/pages/index/index");
  await quiet(); // else the home page is told first
  shop.db.run("UPDATE user SET removed = 1 WHERE user = 'keeper'");
  await leave();
  await page.getByText("，点确定进行处理").waitFor();
  await page.getByRole("button", { name: "确定" }).tap();
  await expect.poll(address).toBe("/pagesBase/login/index");
  expect(await stored("token")).toBeNull();
});

test("without a network nothing is sent and nothing is lost", async () => {
  await page.context().setOffline(true);
  await submit("demo");
  await told("您的网络开小差了");
  // Offline, the app must not even post; the aborted route below covers a request that fails on
  // its way.
  expect(posted).toEqual([]);
  await page.context().setOffline(false);
  await page.route("**/api/login/does", (route) => route.abort());
  await page.getByRole("button", { name: "立即登录" }).tap();
  await told("您的网络开小差了");
  expect(await page.getByPlaceholder("请输入用户名").inputValue()).toBe("demo");
});

test("what a quick hand types stays when the remembered login is read late", async () => {
  // Takes effect with the next load of the page, here the reload, and runs before the app's own
  // scripts. From then on each decrypt waits until the test calls readLogin.
  await page.addInitScript(() => {
    const { decrypt } = SubtleCrypto.prototype;
    const isFree = new Promise((readLogin) => Object.assign(globalThis, { readLogin }));
    SubtleCrypto.prototype.decrypt = async function (...given) {
      await isFree;
      return decrypt.apply(this, given);
    };
  });
  await page.getByText("记住密码").tap();
  await submit("demo");
  await expect.poll(address).toBe("/pages/index/index");
  // Without a token the reload leads to the login screen, while the remembered login stays stored.
  await page.evaluate(() => localStorage.removeItem("token"));
  await page.reload();
  await expect.poll(address).toBe("/pagesBase/login/index");
  await page.getByPlaceholder("请输入用户名").fill("clerk");
  await page.evaluate(() => readLogin());
  await quiet();
  expect(await page.getByPlaceholder("请输入用户名").inputValue()).toBe("clerk");
  expect(await page.getByPlaceholder("请输入密码").inputValue()).toBe("");
});

test("whose login has ended hears so, although the server takes no more of his picture", async () => {
  const reply = await page.evaluate(async () => {
    const form = new FormData();
    // The token is set before the file, so it stands ahead of the 9,000,000 bytes in the body and
    // can be read even if the server stops at the picture.
    form.set("token", "ended");
    form.set("file", new Blob([new Uint8Array(9_000_000)]));
    return (await fetch("/api/uploads/image", { method: "POST", body: form })).json() as Promise<unknown>;
  });
  expect(reply).toMatchObject({ code: "tokenExpire" });
});
