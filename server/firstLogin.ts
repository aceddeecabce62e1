import { randomBytes } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { isPassword } from "./calls/passwords";
import type { Db } from "./db/database";
import { makeDemoCompany } from "./demo/company";
import { makeNewCompany } from "./newCompany";
import { keepPrivate, type StartSettings } from "./startSettings";

export interface FirstLogin {
  user: string;
  password: string;
}

/** The first user made is the owner. */
const ownerOf = (db: Db) => db.get<FirstLogin>("SELECT user, password FROM user WHERE id = 1 AND removed = 0");

/** Makes a company in an empty database, and gives the owner's login while the password made for him opens it. */
export async function prepareCompany(db: Db, settings: StartSettings): Promise<FirstLogin | undefined> {
  const { dataDir, isDemo, firstPassword } = settings;
  const file = join(dataDir, "demo-password"); // so it was called when every company began as the demonstration
  const isEmpty = !db.get("SELECT 1 FROM user LIMIT 1");
  if (isEmpty) {
    const password = firstPassword ?? randomBytes(6).toString("base64url");
    if (!firstPassword) keepPrivate(file, password);
    await (isDemo ? makeDemoCompany(db, password) : makeNewCompany(db, password));
  }
  if (firstPassword || !existsSync(file)) return undefined; // whoever gave it knows it
  const password = readFileSync(file, "utf8");
  const owner = ownerOf(db);
  return owner && (await isPassword(password, owner.password)) ? { user: owner.user, password } : undefined;
}
