import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import type { RightCode } from "../contract/rights";
import { saveCompany, saveSettings } from "../server/company";
import { createServer } from "../server/server";
import { readStartSettings } from "../server/startSettings";
import { connect } from "./client";

export const PASSWORD = "test-password";

/**
 * A server of its own for one test file: a free port, a temporary folder, the demonstration company.
 * With the built `program` it answers on several threads, as in a shop.
 */
export async function startServer(env: Record<string, string> = {}, program?: URL, pages = resolve("dist/app")) {
  const dataDir = mkdtempSync(join(tmpdir(), "server-"));
  const settings = readStartSettings({ PORT: "0", DATA_DIR: dataDir, DEMO_PASSWORD: PASSWORD, ...env });
  const server = await createServer(settings, pages, program);
  const client = await connect(server.addresses[0]!);
  const { db } = server;
  const owner = db.get<{ user: string }>("SELECT user FROM user WHERE id = 1")!.user;
  return {
    ...client,
    db,
    saveSettings: (settings: Parameters<typeof saveSettings>[1]) => saveSettings(db, settings),
    saveCompany: (features: Parameters<typeof saveCompany>[1]) => saveCompany(db, features),
    /** The owner, unless told otherwise. */
    login: (username: "demo" | "clerk" | "keeper" | (string & {}) = owner, password = PASSWORD) =>
      client.login(username, password),
    /** A new member of staff who holds just these codes. */
    async hire(codes: readonly RightCode[]) {
      const user = `staff${db.get<{ id: number }>("SELECT max(id) AS id FROM user")?.id}`;
      const { password } = db.get<{ password: string }>("SELECT password FROM user WHERE id = 1")!;
      const id = db.insert("user", { user, name: user, password });
      for (const code of codes) db.insert("user_right", { user: id, code });
      return { id, user, call: await client.login(user, PASSWORD) };
    },
    async close() {
      await server.close();
      rmSync(dataDir, { recursive: true, force: true });
    },
  };
}
