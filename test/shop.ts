import type { Page } from "playwright-core";
import { PASSWORD, startServer } from "./server";

export const password = PASSWORD;

/** The built application on a server of its own, with the demonstration company. */
export async function startShop() {
  const server = await startServer();
  return {
    ...server,
    /** Through the login screen to the home tab. */
    async signIn(page: Page, user: string) {
      await page.goto(server.address);
      await page.getByPlaceholder("请输入用户名").fill(user);
      await page.getByPlaceholder("请输入密码").fill(password);
      await page.getByRole("button", { name: "立即登录" }).click();
      await page.locator('.layer[data-address="/pages/index/index"]').waitFor();
    },
  };
}
export type Shop = Awaited<ReturnType<typeof startShop>>;
