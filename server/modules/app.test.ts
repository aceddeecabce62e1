import { afterAll, beforeAll, expect, test } from "vitest";
import { startServer } from "../../test/server";
import { saveCompany } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => void (server = await startServer()));
afterAll(() => server.close());

test("a user deletes his own account, and only that, while the company allows it", async () => {
  const [owner, clerk, keeper] = await Promise.all(["demo", "clerk", "keeper"].map((user) => server.login(user)));
  const clerkElsewhere = await server.login("clerk");

  const allow = (isCanUnsub: string) => saveCompany(server.db, { isCanUnsub } as Record<string, string>);
  allow("0");
  expect(await clerk!("/app/unSub")).toMatchObject({ state: "error", info: "该功能未开放" });
  allow("1");

  expect(await owner!("/app/unSub")).toMatchObject({ state: "error", info: "请先删除其他职员账号" });
  expect(await clerk!("/app/unSub")).toMatchObject({ state: "success" });
  expect(await clerkElsewhere("/app/getRoot")).toMatchObject({ state: "error", isDel: 1 });
  await expect(server.login("clerk")).rejects.toThrow("账号或密码错误");

  expect(await keeper!("/app/unSub")).toMatchObject({ state: "success" });
  expect(await owner!("/app/unSub")).toMatchObject({ state: "success" });
  await expect(server.login("demo")).rejects.toThrow("账号或密码错误");
});
