/*
 * Checks that users can delete their accounts and that updates are offered. The tests share one
 * server and their order counts: the first removes the three users it logs in, and the second
 * needs no login.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startServer } from "../../test/server";
import { saveCompany } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server?.close());

test("a user deletes his own account, and only that, while the company allows it", async () => {
  const [owner, clerk, keeper] = await Promise.all(["demo", "clerk", "keeper"].map((user) => server.login(user)));
  // A second session of the same user, to show that deleting the account ends this one too.
  const clerkElsewhere = await server.login("clerk");

  // Written straight to the database, so that the switch depends on no user's rights.
  const allow = (isCanUnsub: string) => saveCompany(server.db, { isCanUnsub } as Record<string, string>);
  allow("0");
  expect(await clerk!("/app/unSub")).toMatchObject({ state: "error", info: "该功能未开放" });
  allow("1");

  // The owner goes last: he is refused while clerk and keeper are still there.
  expect(await owner!("/app/unSub")).toMatchObject({ state: "error", info: "请先删除其他职员账号" });
  expect(await clerk!("/app/unSub")).toMatchObject({ state: "success" });
  expect(await clerkElsewhere("/app/getRoot")).toMatchObject({ state: "error", isDel: 1 });
  await expect(server.login("clerk")).rejects.toThrow("账号或密码错误");

  // With the keeper gone nobody else is left, so the owner may now leave as well.
  expect(await keeper!("/app/unSub")).toMatchObject({ state: "success" });
  expect(await owner!("/app/unSub")).toMatchObject({ state: "success" });
  await expect(server.login("demo")).rejects.toThrow("账号或密码错误");
});

test("an update is offered to anybody, while one lies there that he does not have", async () => {
  // Only wgtVersion varies, because the offer below is of type wgt and is compared with that one.
  const ask = async (wgtVersion: string) =>
    (await server.call("/App/checkUpdate", { token: "", appid: "a", version: "1.0.0", wgtVersion, channel: "android" }))
      .info;
  expect(await ask("1.0.0")).toEqual({ isNeedUpdate: 0 });
  const info = { link: "https://example.com/a.wgt", note: "<p>新</p>", version: "1.0.1" };
  // The offer is picked up while the server runs. Its type comes back beside info, not within it.
  writeFileSync(join(server.db.folder, "update.json"), JSON.stringify({ type: "wgt", ...info }));
  expect(await ask("1.0.0")).toEqual({ isNeedUpdate: 1, type: "wgt", info });
  expect(await ask("1.0.1")).toEqual({ isNeedUpdate: 0 });
});
