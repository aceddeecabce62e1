/*
 * Measures how much of a request the server reads, and how much it unpacks, before it knows who is
 * sending. The first test writes HTTP by hand on raw sockets, because it must pause in the middle
 * of a body and count bytes at the server's end. `accepted` links the two ends: the server runs in
 * this process, and its sockets are filed under the port that the client sent from.
 */
import { randomBytes } from "node:crypto";
import { subscribe, unsubscribe } from "node:diagnostics_channel";
import { once } from "node:events";
import { connect, type Socket } from "node:net";
import { Gunzip, gzipSync } from "node:zlib";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import type { ServerReply } from "../contract/call";
import { sign } from "../test/client";
import { startServer } from "../test/server";
import { verbs } from "./calls/verbs";

const MB = 1024 * 1024;
/** What an ordinary call may have, and what is on its way when the server stops reading. */
const MOST_OF_NOBODY = 3 * MB;
/** Below what each of the paths allows to who is signed in. */
const LONG = 5 * MB;

/** The server's end of each connection. */
const accepted = new Map<number, Socket>();
/**
 * The remote port seen by the server is the local port of the client, which is how a test finds
 * the other end of its connection.
 */
const accept = (message: unknown) => {
  const { socket } = message as { socket: Socket };
  accepted.set(socket.remotePort!, socket);
};

let server: Awaited<ReturnType<typeof startServer>>;
let token: string;
beforeAll(async () => {
  // Subscribed before the server starts, so that no connection goes unrecorded.
  subscribe("net.server.socket", accept);
  server = await startServer();
  const { info } = await server.call("/login/does", { username: "demo", password: "test-password" });
  ({ token } = info as { token: string });
});
afterAll(async () => {
  unsubscribe("net.server.socket", accept);
  await server?.close();
});

/**
 * Taken from the verbs themselves, so a path that is later given its own `most` is tested without
 * a change here.
 */
const longPaths = [...verbs].flatMap(([path, { most }]) => (most ? [path] : []));
const paths = [...longPaths, "sale/lists"];

const BOUNDARY = "part";
const part = (name: string, value: string) =>
  `--${BOUNDARY}\r\nContent-Disposition: form-data; name="${name}"\r\n\r\n${value}\r\n`;

/** Fields in this order, as the path takes them. */
function bodyFor(path: string, fields: [name: string, value: string][]) {
  // Values are written without escaping in both forms, so they must hold no line breaks, `&` or
  // the like. The fillers keep to this: one is base64url, the other a row of x.
  if (path.startsWith("uploads/")) {
    const parts = fields.map(([name, value]) => part(name, value)).join("");
    return { type: `multipart/form-data; boundary=${BOUNDARY}`, body: Buffer.from(`${parts}--${BOUNDARY}--\r\n`) };
  }
  const form = fields.map(([name, value]) => `${name}=${value}`).join("&");
  return { type: "application/x-www-form-urlencoded", body: Buffer.from(form) };
}

/** Bodies of somebody who has not shown a login by the time an ordinary call would end. */
const strangers = (filler: string): Record<string, [string, string][]> => ({
  "no token": [["other", filler]],
  "a wrong token": [
    ["token", "wrong"],
    ["other", filler],
  ],
  "a token at the very end": [
    ["other", filler],
    ["token", token],
  ],
});

/**
 * `isPacked` merely adds the header; whoever calls `begin` must hand over a body that is already
 * gzipped.
 */
interface Way {
  isPacked?: boolean;
  isChunked?: boolean;
}
const ways: Record<string, Way> = {
  "as it is": {},
  "in chunks": { isChunked: true },
  packed: { isPacked: true },
  "packed, in chunks": { isPacked: true, isChunked: true },
};

/** Sends the first megabyte of a body; `finish` goes on until the server ends the connection, and tells what it read. */
async function begin(path: string, type: string, body: Buffer, { isPacked, isChunked }: Way) {
  const socket = connect(Number(new URL(server.address).port), "127.0.0.1");
  socket.on("error", () => {}); // it is cut off while it sends
  // Replies are thrown away, but they have to be read, or unread data could hold back the "close"
  // awaited below.
  socket.resume();
  const closed = new Promise((resolve) => socket.once("close", resolve));
  await once(socket, "connect");
  // Kept now, as the port can no longer be asked for once the socket is closed.
  const serverEnd = socket.localPort!;
  const send = async (from: number, to: number) => {
    for (let at = from; at < to && !socket.destroyed; at += MB / 16) {
      const piece = body.subarray(at, Math.min(at + MB / 16, to));
      // A chunk opens with its size in hexadecimal: a full piece of 65,536 bytes is announced as
      // 10000.
      if (isChunked) socket.write(`${piece.length.toString(16)}\r\n`);
      const goesOn = socket.write(piece);
      if (isChunked) socket.write("\r\n");
      // A server that has stopped reading never lets the buffer drain, so the end of the
      // connection must end this wait too.
      if (!goesOn) await Promise.race([new Promise((resolve) => socket.once("drain", resolve)), closed]);
    }
  };
  const headers = [
    `POST /api/${path} HTTP/1.1`,
    "Host: shop",
    "Connection: close",
    `Content-Type: ${type}`,
    isChunked ? "Transfer-Encoding: chunked" : `Content-Length: ${body.length}`,
    ...(isPacked ? ["Content-Encoding: gzip"] : []),
  ];
  socket.write(`${headers.join("\r\n")}\r\n\r\n`);
  await send(0, MB);
  // Returning here leaves the request open and half sent, so many of them can wait at once while
  // others work.
  return async function finish() {
    await send(MB, body.length);
    if (isChunked && !socket.destroyed) socket.write("0\r\n\r\n");
    await closed;
    const end = accepted.get(serverEnd)!;
    // The server's end may close a little later than this one; its `bytesRead` is final only then.
    await expect.poll(() => end.destroyed).toBe(true);
    return end.bytesRead;
  };
}

/** What takes more than an ordinary call, sent by who is signed in. */
async function post(path: string, fields: Record<string, string>, picture?: Blob) {
  const given = Object.entries(sign(server.keys, { token, ...fields }));
  const body = picture ? new FormData() : new URLSearchParams();
  for (const [name, value] of given) body.append(name, value);
  if (picture && body instanceof FormData) body.append("file", picture);
  // No Content-Type is set: `fetch` derives it from the body, with the boundary that a `FormData`
  // needs.
  const reply = await fetch(`${server.address}/api/${path}`, { method: "POST", body });
  return (await reply.json()) as ServerReply;
}

test("of who is not signed in, no more is read than an ordinary call has; others save and upload meanwhile", async () => {
  expect(longPaths).toEqual(expect.arrayContaining(["goods/save", "room_check/save", "uploads/image"]));
  // 3.75 MB of random bytes become 5 MB of text. Each character carries 6 bits in 8, so gzip
  // brings it back to about 3.75 MB, still above the 3 MB limit.
  const filler = randomBytes((LONG * 3) / 4).toString("base64url"); // hardly shorter when it is packed
  const begun: { what: string; finish: () => Promise<number> }[] = [];
  for (const path of paths) {
    for (const [who, fields] of Object.entries(strangers(filler))) {
      const { type, body } = bodyFor(path, fields);
      const packed = gzipSync(body, { level: 1 });
      for (const [how, way] of Object.entries(ways)) {
        const finish = await begin(path, type, way.isPacked ? packed : body, way);
        begun.push({ what: `${path}, ${who}, ${how}`, finish });
      }
    }
  }

  // Begins like a PNG, and `Buffer.concat` fills it with zeros up to 5 MB. "latin1" keeps \x89 a
  // single byte.
  const picture = new Blob([Buffer.concat([Buffer.from("\x89PNG\r\n", "latin1")], LONG)]);
  // Sent while the connections above are still open, to show that they do not block who is signed
  // in.
  expect(await post("goods/save", { id: "", name: "meanwhile", other: filler })).toMatchObject({ state: "success" });
  expect(await post("uploads/image", { path: "goods" }, picture)).toMatchObject({ state: "success" });

  const read = await Promise.all(begun.map(async ({ what, finish }) => ({ what, bytes: await finish() })));
  // Filtering instead of testing one by one makes a failure name each path, sender and way that
  // went too far.
  expect(read.filter(({ bytes }) => bytes > MOST_OF_NOBODY)).toEqual([]);
});

test("a short packed body of who is not signed in is unpacked no further than an ordinary call goes", async () => {
  // The server unpacks in this same process, so a spy on `push` sees its pieces; the closing
  // `null` counts as 0.
  const push = vi.spyOn(Gunzip.prototype, "push");
  /** Gives the state of the reply with how much the server unpacked for it. */
  async function send(path: string, fields: [string, string][]) {
    push.mockClear();
    const { type, body } = bodyFor(path, fields);
    // Else the reply would be unpacked here, and counted.
    const headers = { "Content-Type": type, "Content-Encoding": "gzip", "Accept-Encoding": "identity" };
    const sent = new Uint8Array(gzipSync(body));
    const reply = await fetch(`${server.address}/api/${path}`, { method: "POST", headers, body: sent });
    const { state } = (await reply.json()) as ServerReply;
    const bytes = push.mock.calls.reduce((sum, [piece]) => sum + ((piece as Buffer | null)?.length ?? 0), 0);
    return { state, bytes };
  }
  // Equal letters shrink to a few kilobytes, so a limit on the bytes received would not notice
  // this body.
  const filler = "x".repeat(LONG);
  // The counterpart: a signed-in user is served in full, which also proves that the spy counts.
  const saved = await send(
    "goods/save",
    Object.entries(sign(server.keys, { token, id: "", name: "a", other: filler })),
  );
  expect(saved.state).toBe("success");
  expect(saved.bytes).toBeGreaterThan(LONG);

  const unpacked: { what: string; state: string; bytes: number }[] = [];
  for (const path of paths) {
    for (const [who, fields] of Object.entries(strangers(filler))) {
      unpacked.push({ what: `${path}, ${who}`, ...(await send(path, fields)) });
    }
  }
  push.mockRestore();
  expect(unpacked.filter(({ state, bytes }) => state !== "error" || bytes > MOST_OF_NOBODY)).toEqual([]);
});

test("a phone that goes out of reach while it sends leaves no fault in the log", async () => {
  const log = vi.spyOn(console, "error");
  const phone = connect(Number(new URL(server.address).port), "127.0.0.1");
  await once(phone, "connect");
  const serverEnd = phone.localPort!;
  // Promises 1000 bytes but sends the six of "token=", so the server is left waiting for the rest.
  phone.write("POST /api/sale/save HTTP/1.1\r\nHost: shop\r\nContent-Length: 1000\r\n\r\ntoken=");
  // Hanging up before the server has read anything would test a different case.
  await expect.poll(() => accepted.get(serverEnd)?.bytesRead).toBeGreaterThan(0);
  phone.destroy();
  await expect.poll(() => accepted.get(serverEnd)?.destroyed).toBe(true);
  // A whole further call gives a fault from the broken one time to reach the log.
  await server.call("/sale/lists");
  expect(log.mock.calls).toEqual([]);
  log.mockRestore();
});
