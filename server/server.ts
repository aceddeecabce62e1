import { randomBytes } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import { createServer as createHttpsServer } from "node:https";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { createAdaptorServer } from "@hono/node-server";
import { isPassword } from "./calls/passwords";
import { startThreads } from "./calls/threads";
import { Db } from "./db/database";
import { demandSound, holdFolder } from "./db/guard";
import { hasNoUser, makeDemoCompany } from "./demo/company";
import { createHttp } from "./http";
import { makeNumberRules } from "./numbers";
import { keepPrivate, type StartSettings } from "./settings";
import { sockets } from "./sockets";
import { StartError } from "./startError";
import { tidy } from "./upkeep";

/** The picture of a thousand labels is asked for by an address that names them all. */
const maxHeaderSize = 256 * 1024;

interface RunningServer {
  address: string;
  db: Db;
  /** Password that was made for the demonstration users, while it still opens the first of them. */
  demoPassword: string | undefined;
  close: () => Promise<void>;
}

/** Makes the demonstration company in an empty database and gives the password made for it, while that opens it. */
async function prepareDemo(db: Db, dataDir: string, given: string | undefined): Promise<string | undefined> {
  const file = join(dataDir, "demo-password");
  if (hasNoUser(db)) {
    const password = given ?? randomBytes(6).toString("base64url");
    if (!given) keepPrivate(file, password);
    await makeDemoCompany(db, password);
    return given ? undefined : password;
  }
  if (given || !existsSync(file)) return undefined;
  const password = readFileSync(file, "utf8");
  const demo = db.get<{ password: string }>("SELECT password FROM user WHERE user = 'demo' AND removed = 0");
  return demo && (await isPassword(password, demo.password)) ? password : undefined;
}

/** `program` is the built server, which also runs on the other threads; without one, everything runs on this. */
export async function createServer(settings: StartSettings, pagesDir: string, program?: URL): Promise<RunningServer> {
  const { host, port, dataDir, keys, tls } = settings;
  const file = join(dataDir, "data.sqlite");
  const hold = holdFolder(dataDir);
  let db: Db;
  try {
    demandSound(file);
    db = new Db(file);
  } catch (error) {
    hold.close();
    throw error;
  }
  let threads: ReturnType<typeof startThreads> | undefined;
  try {
    makeNumberRules(db);
    const demoPassword = await prepareDemo(db, dataDir, settings.demoPassword);
    tidy(db);
    threads = program && startThreads(program, file, keys);
    const { fetch } = createHttp(db, keys, pagesDir, threads);
    const websocket = { server: sockets() };
    const server = createAdaptorServer(
      tls
        ? { fetch, websocket, createServer: createHttpsServer, serverOptions: { ...tls, maxHeaderSize } }
        : { fetch, websocket, serverOptions: { maxHeaderSize } },
    );
    await new Promise<void>((resolve, reject) => {
      server.once("error", reject);
      server.listen(port, host, resolve);
    }).catch((error: NodeJS.ErrnoException) => {
      if (error.code === "EADDRINUSE") throw new StartError(`Port ${port} is in use: name another in PORT.`);
      throw new StartError(`Cannot listen on ${host}:${port} (${error.code}).`);
    });
    const name = host.includes(":") ? `[${host}]` : host;
    return {
      address: `${tls ? "https" : "http"}://${name}:${(server.address() as AddressInfo).port}`,
      db,
      demoPassword,
      close: async () => {
        for (const socket of websocket.server.clients) socket.terminate();
        websocket.server.close();
        await new Promise((resolve) => {
          server.close(resolve);
          if ("closeAllConnections" in server) server.closeAllConnections();
        });
        await threads?.close();
        db.close();
        hold.close();
      },
    };
  } catch (error) {
    await threads?.close();
    db.close();
    hold.close();
    throw error;
  }
}
