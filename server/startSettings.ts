/*
 * Turns environment variables into the settings that a server starts with, and throws a StartError
 * in one sentence where a value does not hold. Reading them also writes: it makes the data folder
 * and, where no keys are given or kept, a new keys.json. The order matters, since the folder has
 * to exist and be writable before the keys are looked for in it.
 */
import { randomBytes } from "node:crypto";
import { chmodSync, existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { createSecureContext } from "node:tls";
import type { Keys } from "./calls/request";
import { StartError } from "./startError";
import { demandTimeZone } from "./timeZone";

export interface StartSettings {
  host: string;
  port: number;
  dataDir: string;
  keys: Keys;
  /** Whether an empty folder gets the demonstration company, or one of the owner's own. */
  isDemo: boolean;
  /** Of whoever is made with the company. */
  firstPassword: string | undefined;
  tls: { cert: Buffer; key: Buffer } | undefined;
}

/** Written beside and renamed: a start that breaks off leaves no half of it. */
export function keepPrivate(file: string, text: string) {
  const beside = `${file}.new`;
  writeFileSync(beside, text, { mode: 0o600, flush: true });
  // The mode given to writeFileSync counts only for a file that it creates. A `.new` left by a
  // broken start would keep its old mode, so it is set again before the rename.
  chmodSync(beside, 0o600);
  renameSync(beside, file);
}

function openDataDir(dataDir: string) {
  try {
    mkdirSync(dataDir, { recursive: true, mode: 0o700 });
    // mkdirSync with `recursive` also succeeds on a folder that exists but cannot be written; only
    // writing a file tells.
    const probe = join(dataDir, ".writable");
    writeFileSync(probe, "");
    rmSync(probe);
  } catch {
    throw new StartError(`The data folder ${dataDir} cannot be written (DATA_DIR).`);
  }
}

function keysIn(file: string): Keys {
  try {
    // Text that does not parse, and JSON without both keys, end in the same error below. The file
    // is not replaced here, so damaged keys never turn into new ones unasked.
    const { app_key, app_secret } = JSON.parse(readFileSync(file, "utf8")) as Partial<Keys>;
    if (app_key && app_secret) return { app_key, app_secret };
  } catch {
    // told below
  }
  throw new StartError(`${file} is damaged: delete it, and the next start makes new keys.`);
}

function readKeys(env: NodeJS.ProcessEnv, dataDir: string): Keys {
  const { APP_KEY, APP_SECRET } = env;
  // Keys from the environment win, and keys.json is then neither read nor written. An empty
  // variable counts as not given.
  if (APP_KEY && APP_SECRET) return { app_key: APP_KEY, app_secret: APP_SECRET };
  if (APP_KEY || APP_SECRET) throw new StartError("APP_KEY and APP_SECRET are only valid together.");
  const file = join(dataDir, "keys.json");
  if (existsSync(file)) return keysIn(file);
  const keys = { app_key: randomBytes(8).toString("hex"), app_secret: randomBytes(24).toString("hex") };
  keepPrivate(file, JSON.stringify(keys));
  return keys;
}

function readTls({ TLS_CERT, TLS_KEY }: NodeJS.ProcessEnv) {
  if (!TLS_CERT && !TLS_KEY) return undefined;
  if (!TLS_CERT || !TLS_KEY) throw new StartError("TLS_CERT and TLS_KEY are only valid together.");
  try {
    const tls = { cert: readFileSync(TLS_CERT), key: readFileSync(TLS_KEY) };
    // Throws when the two files cannot be parsed or do not belong together, so the mistake is told
    // before the database is opened.
    createSecureContext(tls);
    return tls;
  } catch {
    throw new StartError(`The certificate ${TLS_CERT} or its key ${TLS_KEY} is not valid.`);
  }
}

function readDemo({ DEMO = "" }: NodeJS.ProcessEnv) {
  if (!["", "0", "1"].includes(DEMO)) throw new StartError(`DEMO ${DEMO} is neither 0 nor 1.`);
  // Unset, empty and "1" all ask for the demonstration company; only "0" does not.
  return DEMO !== "0";
}

export function readStartSettings(env: NodeJS.ProcessEnv): StartSettings {
  // An empty PORT gives 8080, while "0" is a non-empty string and stays 0, which lets the system
  // choose. "80a" becomes NaN and is refused below.
  const port = Number(env.PORT || 8080);
  if (!Number.isInteger(port) || port < 0 || port > 65535) throw new StartError(`PORT ${env.PORT} is no port number.`);
  demandTimeZone(env.TZ);
  const dataDir = resolve(env.DATA_DIR || "data");
  openDataDir(dataDir);
  return {
    host: env.HOST || "127.0.0.1",
    port,
    dataDir,
    keys: readKeys(env, dataDir),
    isDemo: readDemo(env),
    firstPassword: env.DEMO_PASSWORD || undefined,
    tls: readTls(env),
  };
}
