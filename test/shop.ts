import type { Page } from "playwright-core";
import { PASSWORD, startServer } from "./server";

export const password = PASSWORD;

/** Through the login screen to the home tab. */
export async function signInAt(address: string, page: Page, user: string, secret: string) {
  await page.goto(address);
  await page.getByPlaceholder("请输入用户名").fill(user);
  await page.getByPlaceholder("请输入密码").fill(secret);
  await page.getByRole("button", { name: "立即登录" }).click();
  await page.locator('.layer[data-address="/pages/index/index"]').waitFor();
}

/** The built application on a server of its own, with the demonstration company. */
export async function startShop(env: Record<string, string> = {}) {
  const server = await startServer(env);
  return {
    ...server,
    signIn: (page: Page, user: string) => signInAt(server.address, page, user, password),
  };
}
export type Shop = Awaited<ReturnType<typeof startShop>>;
