/*
 * Checks the half-minute ping with two real WebSocket clients on a local port, one that answers
 * pings and one that does not. Only the interval timers are faked, so the test decides when a
 * round of pings goes out while the network runs in real time.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { WebSocket } from "ws";
import { sockets } from "./sockets";

beforeEach(() => void vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] }));
afterEach(() => void vi.useRealTimers());

test("a connection that no longer answers is let go, one that does stays", async () => {
  const server = sockets();
  const http = createServer().listen(0, "127.0.0.1");
  http.on("upgrade", (request, socket, head) => server.handleUpgrade(request, socket, head, () => {}));
  await once(http, "listening");
  const connect = async (autoPong: boolean) => {
    const phone = new WebSocket(`ws://127.0.0.1:${(http.address() as AddressInfo).port}`, { autoPong });
    await once(phone, "open");
    return phone;
  };
  const answering = await connect(true);
  // Read before the second client connects, while the set holds just the server's end of the
  // answering one.
  const [reached] = server.clients;
  const silent = await connect(false);

  for (let round = 0; round < 3; round++) {
    // Listened for before the clock moves, so the pong cannot be missed. Waiting for it keeps the
    // answering socket from entering the next round unanswered; the silent one is pinged in the
    // first round and terminated in the second.
    const answered = once(reached!, "pong");
    vi.advanceTimersByTime(30_000);
    await answered;
  }
  if (silent.readyState !== WebSocket.CLOSED) await once(silent, "close");
  expect([...server.clients]).toEqual([reached]);

  answering.terminate();
  server.close();
  http.close();
});
