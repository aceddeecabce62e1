/*
 * Brings the server up in a fixed order and returns a handle that takes it down again. The data
 * folder is held first, then the database file is checked and opened, the company prepared and the
 * threads started if a program was given; the port opens last, so no request meets a half-prepared
 * database. The closing function and the failure path both end with the same order: threads,
 * database, hold.
 */
import { createServer as createHttpsServer } from "node:https";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { createAdaptorServer } from "@hono/node-server";
import { addressesOf } from "./addresses";
import { startThreads } from "./calls/threads";
import { Db } from "./db/database";
import { demandSound, holdFolder } from "./db/guard";
import { prepareCompany, type FirstLogin } from "./firstLogin";
import { createHttp } from "./http";
import { makeNumberRules } from "./numbers";
import type { StartSettings } from "./startSettings";
import { sockets } from "./sockets";
import { StartError } from "./startError";
import { tidy } from "./upkeep";

/** The picture of a thousand labels is asked for by an address that names them all. */
const maxHeaderSize = 256 * 1024;

interface RunningServer {
  /** Several where it is reached in several networks. */
  addresses: string[];
  db: Db;
  /** What the owner signs in with, while that is the password made for him. */
  firstLogin: FirstLogin | undefined;
  close: () => Promise<void>;
}

/** `program` is the built server, which also runs on the other threads; without one, everything runs on this. */
export async function createServer(settings: StartSettings, pagesDir: string, program?: URL): Promise<RunningServer> {
  const { host, port, dataDir, keys, tls } = settings;
  const file = join(dataDir, "data.sqlite");
  // Taken before the database file is checked or opened, and given back on each failing path
  // below, so that the same process can try the folder again.
  const hold = holdFolder(dataDir);
  let db: Db;
  try {
    demandSound(file);
    db = new Db(file);
  } catch (error) {
    hold.close();
    throw error;
  }
  // Declared outside the try so that the catch can also close threads that were running when a
  // later step, such as listening, failed.
  let threads: ReturnType<typeof startThreads> | undefined;
  try {
    makeNumberRules(db);
    const firstLogin = await prepareCompany(db, settings);
    tidy(db);
    threads = program && startThreads(program, file, keys);
    const { fetch } = createHttp(db, keys, pagesDir, threads);
    const websocket = { server: sockets() };
    const server = createAdaptorServer(
      tls
        ? { fetch, websocket, createServer: createHttpsServer, serverOptions: { ...tls, maxHeaderSize } }
        : { fetch, websocket, serverOptions: { maxHeaderSize } },
    );
    // A failed listen comes as an event and not as a throw; the promise turns it into a rejection,
    // which passes through the outer catch and so releases everything.
    await new Promise<void>((resolve, reject) => {
      server.once("error", reject);
      server.listen(port, host, resolve);
    }).catch((error: NodeJS.ErrnoException) => {
      if (error.code === "EADDRINUSE") throw new StartError(`Port ${port} is in use: name another in PORT.`);
      throw new StartError(`Cannot listen on ${host}:${port} (${error.code}).`);
    });
    return {
      addresses: addressesOf(server.address() as AddressInfo, host, tls ? "https" : "http"),
      db,
      firstLogin,
      close: async () => {
        // Closing the WebSocketServer does not end its clients, and server.close calls back only
        // when every connection has ended, so an open socket would hold up the shutdown.
        for (const socket of websocket.server.clients) socket.terminate();
        websocket.server.close();
        await new Promise((resolve) => {
          server.close(resolve);
          // Comes after close, which stops new connections; cutting the open ones then spares
          // waiting for idle keep-alive clients.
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
