/*
 * Exercises the server from outside over HTTP: signatures, logins, size limits, uploads, links and
 * packed bodies. Requests go either through the server's own call and login helpers or through raw
 * posts, where a test needs control over the body or its headers. All tests share one server, and
 * some leave lasting changes behind, such as a removed clerk and a keeper who is locked out, so
 * their order matters.
 */
import { gzipSync } from "node:zlib";
import { afterAll, beforeAll, expect, test } from "vitest";
import { sign } from "../test/client";
import { startServer } from "../test/server";

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server?.close());

const DAY = 86_400_000;
/**
 * Sends the body as it is, without signing. For URLSearchParams and FormData, fetch sets the
 * content type itself; a plain text needs the header given.
 */
const post = (path: string, body: BodyInit, headers?: Record<string, string>) =>
  fetch(`${server.address}/api${path}`, { method: "POST", body, headers }).then((reply) => reply.json());
const form = (fields: Record<string, string>) => new URLSearchParams(fields);
const signed = (fields: Record<string, string | number> = {}) => sign(server.keys, fields);
const account = { username: "demo", password: "test-password" };

// Each row holds a function instead of a finished request, because the table is built before
// beforeAll has started the server and its keys exist.
test.each<[string, () => Promise<unknown>, object]>([
  ["no signature", () => post("/login/does", form(account)), { info: "签名不正确" }],
  [
    "a field changed after signing",
    () => post("/login/does", form({ ...signed(account), username: "clerk" })),
    { info: "签名不正确" },
  ],
  [
    "a key of somebody else",
    () => post("/login/does", form(sign({ app_key: "other", app_secret: server.keys.app_secret }, account))),
    { info: "签名不正确" },
  ],
  [
    "an old time stamp",
    () => post("/login/does", form(signed({ ...account, timeStamp: Date.now() - DAY - 1000 }))),
    { info: "请求已过期，请检查手机时间" },
  ],
  ["no time stamp", () => post("/login/does", form(signed({ ...account, timeStamp: "" }))), { state: "error" }],
  ["a foreign token", () => post("/number/get", form(signed({ token: "x", module: "XSD" }))), { code: "tokenExpire" }],
  ["no token", () => post("/number/get", form(signed({ module: "XSD" }))), { code: "tokenExpire" }],
  ["an unknown path", () => post("/login/constructor", form(signed())), { info: "接口不存在" }],
  [
    "a body that is no form",
    () => post("/login/does", JSON.stringify(signed(account)), { "Content-Type": "application/json" }),
    { info: "请求格式不正确" },
  ],
  [
    "a megabyte where a name belongs",
    () => post("/login/does", form(signed({ ...account, username: "x".repeat(1_000_000) }))),
    { info: "账号不能超过50个字" },
  ],
  [
    "more than any call needs",
    () => post("/login/does", form(signed({ ...account, username: "x".repeat(3_000_000) }))),
    { info: "提交的内容过大" },
  ],
  [
    "more than any call needs, from nobody, where a user may send it",
    () => post("/room_check/save", form(signed({ token: "x", tab: "x".repeat(3_000_000) }))),
    { code: "tokenExpire" },
  ],
  [
    "a long form of a page from before an update, which names its login last and keeps it,",
    () => post("/room_check/save", form({ tab: "x".repeat(3_000_000), new_token: "x", token: "x" })),
    { info: "内容较多，请重新打开应用后再提交" },
  ],
  [
    "a form of nothing but tiny fields",
    () => post("/sale/lists", "a&".repeat(100_000), { "Content-Type": "application/x-www-form-urlencoded" }),
    { info: "提交的内容过多" },
  ],
  [
    "an upload of nothing but tiny parts",
    () => post("/uploads/image", `--b\r\n`.repeat(100_000), { "Content-Type": "multipart/form-data; boundary=b" }),
    { info: "提交的内容过多" },
  ],
])("%s is refused without a trace", async (_name, ask, expected) => {
  // SQLite's total_changes counts the rows changed since the connection was opened, so an equal
  // count before and after shows that the refused call wrote nothing through it.
  const changes = () => server.db.get("SELECT total_changes() AS changes");
  const before = changes();
  // The expected part is spread last, and the state of error is demanded of every row, even where
  // only a code or nothing more is named.
  expect(await ask()).toMatchObject({ state: "error", ...expected });
  expect(changes()).toEqual(before);
});

test("a signed-in user posts what his call needs, as a form and as an upload", async () => {
  const { token } = (await server.call("/login/does", account)).info as { token: string };
  // About 3 MB before encoding, a size that is refused at the login but allowed to a signed-in
  // user here. The name holds a plus, spaces and an ampersand, which must survive the replacing of
  // "+" by spaces: a real plus travels as %2B and is decoded only later.
  const large = signed({ token, id: "", name: "1 + 1 = 2&", other: "x+ ".repeat(1_000_000) });
  expect(await post("/goods/save", form(large))).toMatchObject({ state: "success" });
  expect(server.db.get("SELECT name FROM goods ORDER BY id DESC")).toEqual({ name: "1 + 1 = 2&" });

  const upload = new FormData();
  // The fields go in before the file, so that the token stands in the beginning of the body, where
  // it is looked for.
  for (const [name, value] of Object.entries(signed({ token, path: "sale" }))) upload.set(name, value);
  // The file's bytes contain what looks like a token field of a plain form. In an upload only a
  // part named token counts, so this text must not be taken for the login.
  upload.set(
    "file",
    new Blob([Buffer.concat([Buffer.from("\x89PNG\r\n&token=x&", "latin1"), Buffer.alloc(3_000_000)])]),
    "a",
  );
  expect(await post("/uploads/image", upload)).toMatchObject({ state: "success" });
});

test("nobody keeps the others from signing in a PC, and no word is too long for a card", async () => {
  // Forty requests at once, of which exactly thirty get a code; the others are turned down.
  const codes = await Promise.all(Array.from({ length: 40 }, () => server.call("/login/pcCode")));
  expect(codes.filter(({ state }) => state === "success")).toHaveLength(30);

  // The module is a name that every JavaScript object inherits, so a careless lookup would find
  // something. The customer's 20,000 characters must be cut to ten and an ellipsis.
  const card = await fetch(
    `${server.address}/index/shares_img/index?module=constructor&customer=${"长".repeat(20_000)}`,
  );
  expect([card.status, await card.text()]).toEqual([200, expect.stringMatching(/>长{10}…</)]);
});

test("a link runs nothing that is not made for links", async () => {
  const { token } = (await server.call("/login/does", account)).info as { token: string };
  // The link is properly signed and carries a valid token, so the refusal is due to the way it is
  // called and not to the login.
  const link = await fetch(`${server.address}/api/number/get?${form(signed({ token, module: "XSD" }))}`);
  expect([link.status, await link.text()]).toEqual([400, "接口不存在"]);
});

test("users of the demonstration company hold their rights", async () => {
  const names = async (user: string) => {
    const ask = await server.login(user);
    const { rootList } = (await ask("/app/getRoot")).info as { rootList: { name: string }[] };
    // Sorted, so that the expectations do not depend on the order of the reply.
    return rootList.map(({ name }) => name).sort();
  };
  expect(await names("demo")).toEqual([]);
  expect(await names("keeper")).toEqual([
    "basics_form",
    "otpurchase_form",
    "otsale_form",
    "purchase_price",
    "room_add",
    "sale_price",
  ]);
  const clerk = await names("clerk");
  expect(clerk).toHaveLength(11);
  expect(clerk).toContain("purchase_price");
});

test("a login ends at logout; a removed user is told so", async () => {
  const ask = await server.login("clerk");
  // A second login of the same user, which must go on working after the first one has logged out.
  const other = await server.login("clerk");
  expect(await ask("/logout/does")).toMatchObject({ state: "success" });
  expect(await ask("/sys_cfg/get")).toMatchObject({ state: "error", code: "tokenExpire" });
  expect(await other("/sys_cfg/get")).toMatchObject({ info: { merchantInfo: { name: "恒兴日用百货" } } });

  // Written straight to the database while the second login is still open: its next call reports
  // isDel, and a new login fails with the same words as a wrong password. The clerk stays removed
  // for the tests that follow.
  server.db.run("UPDATE user SET removed = 1 WHERE user = 'clerk'");
  expect(await other("/sys_cfg/get")).toMatchObject({ state: "error", isDel: 1 });
  await expect(server.login("clerk")).rejects.toThrow("账号或密码错误");
});

test("guessing a password is slowed, for this account only", async () => {
  // The guesses run at the same time, so the limit must hold for parallel calls too: five of the
  // twelve are told that the password is wrong, the rest get another answer.
  const guesses = Array.from({ length: 12 }, () =>
    server.call("/login/does", { username: "keeper", password: "guess" }),
  );
  const messages = (await Promise.all(guesses)).map(({ info }) => String(info));
  expect(messages.filter((text) => text === "账号或密码错误")).toHaveLength(5);
  // The keeper is now refused at the login as well, while another account still gets in.
  await expect(server.login("keeper")).rejects.toThrow("登录失败次数过多");
  await expect(server.login("demo")).resolves.toBeTypeOf("function");
});

test("long replies and long forms travel packed, and no packed form grows over the limit", async () => {
  const send = async (form: Uint8Array<ArrayBuffer>) => {
    const headers = { "Content-Type": "application/x-www-form-urlencoded", "Content-Encoding": "gzip" };
    const reply = await fetch(`${server.address}/api/goods/lists`, { method: "POST", body: form, headers });
    // Fetch unpacks the body by itself but leaves the header readable, so the test can see that
    // the reply travelled packed.
    return { encoding: reply.headers.get("Content-Encoding"), body: (await reply.json()) as { info: unknown } };
  };
  const { token } = (await server.call("/login/does", account)).info as {
    token: string;
  };
  // Each of the 9,000 characters takes nine once encoded, which makes a form of some 81,000
  // characters before packing.
  const fields = sign(server.keys, { token, limit: 30, other: "长".repeat(9000) });
  const { encoding, body } = await send(new Uint8Array(gzipSync(String(new URLSearchParams(fields)))));
  expect(encoding).toMatch(/^(br|gzip)$/);
  expect(body.info).toHaveLength(30);
  // Twenty million equal bytes pack into a small body, so the limit has to be applied to the
  // unpacked size.
  const bomb = new Uint8Array(gzipSync(Buffer.alloc(20_000_000, "a")));
  expect((await send(bomb)).body).toEqual({ state: "error", info: "提交的内容过大" });
});
