/*
 * Checks a server that runs the built program and answers on several threads: the order in which
 * saves take effect, and whether what one request leaves behind is known to the next. The server,
 * the owner's login and a thousand extra goods are set up once and shared, so what one test leaves
 * in the database is there for those after it.
 */
import { pathToFileURL } from "node:url";
import { afterAll, beforeAll, expect, test } from "vitest";
import { trader } from "../bills";
import { sign, type Ask } from "../client";
import { countOf } from "../count";
import { startServer } from "../server";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({}, pathToFileURL("dist/server/main.js"));
  owner = await server.login();
  const shop = trader(server.db, owner);
  server.db.transaction(() => Array.from({ length: 1000 }, () => shop.goods({ code: "" })));
});
afterAll(() => server?.close());

test("while a long count is saved others scan on, and what they save comes after it", async () => {
  const staff = await server.hire(["auxiliary_add"]);
  const fields = await countOf(server.db, owner, 1000);
  const { code } = server.db.get<{ code: string }>("SELECT code FROM barcode LIMIT 1")!;
  const done: string[] = [];
  // Notes a reply when it arrives, so `done` holds the order of the answers, not of the requests.
  const tell = async (what: string, reply: ReturnType<Ask>) => {
    const { state } = await reply;
    done.push(`${what}: ${state}`);
  };
  const scan = () => tell("scan", owner("/goods/getByCode", { type: 4, code, warehouse: 1, person: "", saleType: "" }));

  const saving = [tell("count", owner("/room_check/save", fields))];
  await scan();
  // The new member was hired with the right to add units, and this list replaces it. `unit: error`
  // therefore shows that the unit was judged after the rights were saved; had it overtaken them,
  // it would read `unit: success`.
  saving.push(tell("rights", owner("/root/set_root", { id: staff.id, arr: '[{"name":"sale_form","info":"1"}]' })));
  await scan();
  saving.push(tell("unit", staff.call("/unit/save", { id: "", name: "托" })));
  await scan();
  await Promise.all(saving);
  const scans = Array.from({ length: 3 }, () => "scan: success");
  expect(done).toEqual([...scans, "count: success", "rights: success", "unit: error"]);
});

test("a form that comes twice at once is saved once", async () => {
  // The three requests carry the same `save_key`: each is answered with success, yet a single row
  // is made.
  const form = { id: "", name: "双击", save_key: "twice-at-once" };
  const replies = await Promise.all([1, 2, 3].map(() => owner("/unit/save", form)));
  expect(replies.map(({ state }) => state)).toEqual(["success", "success", "success"]);
  expect(server.db.all("SELECT name FROM unit WHERE name = '双击'")).toHaveLength(1);
});

test("who only looks stays signed in", async () => {
  const { id, call } = await server.hire([]);
  const used = () => server.db.get<{ used: number }>("SELECT used FROM token WHERE user = ?", id)!.used;
  const yesterday = Date.now() - 86_400_000;
  server.db.run("UPDATE token SET used = ? WHERE user = ?", yesterday, id);
  expect(await call("/sys_cfg/get")).toMatchObject({ state: "success" });
  // The time may be written after the reply has gone out, so it is polled.
  await expect.poll(used).toBeGreaterThan(yesterday);
});

test("what one call remembers is known to the next: a page to print, a computer's code, a wrong password", async () => {
  const { info } = await owner("/socket_io/getPrintsRemoteStr");
  const bill = server.db.get<{ id: number }>("SELECT id FROM bill WHERE kind = 'sale'")!;
  const page = new URLSearchParams(sign(server.keys, { ...(info as { str: string }), type: "sale", id: bill.id }));
  expect(await (await fetch(`${server.address}/api/socket_io/printsRemote?${page}`)).text()).toContain("<svg");

  // The computer asks for a code, a signed-in user scans and then confirms it, and the computer
  // fetches the login with its secret.
  const { code, secret } = (await server.call("/login/pcCode")).info as Record<string, string>;
  await owner("/login/scan", { code: code!, op: "scan" });
  await owner("/login/scan", { code: code!, op: "cfm" });
  const state = await server.call("/login/pcState", { code: code!, secret: secret! });
  expect(state.info).toMatchObject({ state: "confirmed", login: { userName: expect.any(String) } });

  const guess = () => server.call("/login/does", { username: "keeper", password: "guess" });
  // Five wrong guesses get the plain refusal; the sixth is turned away for too many failures.
  for (let count = 0; count < 5; count++) expect((await guess()).info).toBe("账号或密码错误");
  expect((await guess()).info).toContain("登录失败次数过多");
});
