/*
 * Drives the shared `socketIo` object through a fake connection, and in the last test through a
 * real server of this application. The fake keeps the listener it was given in `line`, so a test
 * plays the server by calling `report` and `receive`, while everything emitted gathers in `sent`.
 * `socketIo` and `feedback` outlive a single test, which is why both are reset before each one.
 */
import { makeSignature } from "@contract/call";
import type { RemotePrintMessage } from "@contract/remotePrint";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { startServer } from "../../test/server";
import * as platform from "../platform/socket";
import type { SocketReport } from "../platform/socket";
import { feedback } from "./feedback";
import { socketIo, socketStatusMap } from "./socketIo";

const keys = { app_key: "key", app_secret: "secret" };
let sent: [event: string, message: RemotePrintMessage][];
let closed: number;
/** The connection that was opened last. */
let line: Parameters<typeof platform.openSocket>[1];
let isConnected: boolean;

beforeEach(() => {
  vi.stubGlobal("SERVER_CONFIG", keys);
  // A socket left from the test before would be closed by the next `createSocket` and add to
  // `closed`. The other fields need no reset, as `createSocket` sets them itself.
  Object.assign(socketIo, { socket: undefined, socketCurStatus: "init", ticket: "" });
  feedback.toast = undefined;
  feedback.question = undefined;
  sent = [];
  closed = 0;
  isConnected = true;
  vi.spyOn(platform, "openSocket").mockImplementation((_address, listener) => {
    line = listener;
    // Reported while `openSocket` is still running, so the listener must cope before
    // `socketIo.socket` holds the new connection.
    listener.report("connecting");
    const emit = (event: string, text: string) => void sent.push([event, JSON.parse(text) as RemotePrintMessage]);
    return { isConnected: () => isConnected, emit, close: () => void closed++ };
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});
const connect = () => line.report("connect");
const signIn = (ticket = "T1") => line.receive("loginSuc", JSON.stringify({ state: "success", ticket }));

test.each<[what: SocketReport, text: string]>([
  ["connecting", "连接中..."],
  ["connect", "连接成功"],
  ["disconnect", "连接断开"],
  ["reconnecting", "重连中..."],
  ["reconnect", "重连成功"],
])("the socket reports %s", (what, text) => {
  socketIo.createSocket("me");
  line.report(what);
  expect([socketIo.socketCurStatus, socketIo.socketCurStatusStr]).toEqual([what, text]);
});

// Only a success that carries a ticket moves the status on. A reply that is no JSON, or is `null`,
// leaves it at "connect", and so does an event without a handler, such as "news".
test.each<[event: string, text: string, status: keyof typeof socketStatusMap, toast: string | undefined]>([
  ["loginSuc", '{"state":"success","ticket":"T"}', "loginSuc", undefined],
  ["loginSuc", '{"state":"success"}', "connect", undefined],
  ["loginSuc", '{"state":"error","ticket":"T"}', "connect", undefined],
  ["loginSuc", "no JSON", "connect", undefined],
  ["loginSuc", "null", "connect", undefined],
  ["loginFail", "", "loginFail", undefined],
  ["printsAccept", "", "connect", "请求已发送"],
  ["printerNotOnLine", "", "connect", "远程打印设备不在线"],
  ["news", "", "connect", undefined],
])("the server says %s %s", (event, text, status, toast) => {
  socketIo.createSocket("me");
  connect();
  line.receive(event, text);
  expect([socketIo.socketCurStatus, feedback.toast?.title]).toEqual([status, toast]);
});

test("a print before any connection asks once, signs in, and goes out once", async () => {
  // The body brings a `token` of its own to clash with that of the header.
  socketIo.printsRemote("me", { id: 7, token: "another" });
  expect(feedback.question?.content).toBe("连接未建立,是否立即建立?");
  feedback.question?.answer(true);
  // The answer settles a promise, so the connection is opened a little later and has to be polled
  // for.
  await expect.poll(() => socketIo.socketCurStatus).toBe("connecting");
  connect();
  signIn();
  expect(feedback.toast).toMatchObject({ icon: "success", title: "建立成功" });
  // The second sign-in must not print again: the waiting print was used up by the first one, so
  // `sent` gains a "login" but no second "prints".
  line.report("disconnect");
  connect();
  signIn("T2");
  expect(sent.map(([event]) => event)).toEqual(["login", "prints", "login"]);
  const [[, login], [, prints]] = sent as [(typeof sent)[0], (typeof sent)[0]];
  expect(Object.keys(login.header)).toEqual(["app_key", "timeStamp", "token", "signature"]);
  expect(Object.keys(prints.header)).toEqual(["app_key", "timeStamp", "token", "ticket", "signature"]);
  expect(prints).toMatchObject({ header: { token: "me", ticket: "T1" }, body: { id: 7, token: "another" } });
  // Header and body are signed as one flat set of strings, in which the body's "another" takes the
  // place of the header's "me".
  const signed = { app_key: "key", timeStamp: `${prints.header.timeStamp}`, token: "another", ticket: "T1", id: "7" };
  expect(prints.header.signature).toBe(makeSignature(signed, "secret"));
  expect(socketIo.ticket).toBe("T2");
});

test("nothing goes out without a login, a token or a line", () => {
  expect(socketIo.createSocket("")).toBe(false);
  expect(feedback.toast?.title).toBe("token非法无法创建连接");
  socketIo.printsRemote("me", {}, true);
  expect([feedback.toast?.title, feedback.question]).toEqual(["连接未建立请稍后重试", undefined]);
  socketIo.createSocket("me");
  socketIo.createSocket("you");
  expect(closed).toBe(1);
  // With the line down, both the login that follows "connect" and the print after the sign-in are
  // dropped, although the status says "loginSuc".
  isConnected = false;
  connect();
  signIn();
  socketIo.printsRemote("you");
  expect(sent).toEqual([]);
});

test("the server of this application signs a phone in, and has no printer", async () => {
  // Takes away the fake `openSocket` that `beforeEach` has just put in place, so that a real
  // connection is opened.
  vi.restoreAllMocks();
  const server = await startServer();
  const { info } = await server.call("/login/does", { username: "clerk", password: "test-password" });
  // Node 20 has no WebSocket of its own.
  const { JSDOM } = (await import("jsdom" as string)) as { JSDOM: new () => { window: { WebSocket: unknown } } };
  vi.stubGlobal("WebSocket", new JSDOM().window.WebSocket);
  vi.stubGlobal("SERVER_CONFIG", server.keys);
  const { cfgRequest } = await import("@/config/app");
  // Works after the import, since `createSocket` reads the address anew at each call.
  cfgRequest.socketIoServer = `${server.address.replace("http", "ws")}/api/socket`;
  try {
    socketIo.createSocket("nobody");
    await expect.poll(() => socketIo.socketCurStatus).toBe("loginFail");
    const onLogin = vi.fn();
    socketIo.createSocket((info as { token: string }).token, onLogin);
    await expect.poll(() => onLogin).toHaveBeenCalledOnce();
    // The note alone takes 600 bytes in UTF-8, more than the 125 that the short length field of a
    // WebSocket frame can state.
    socketIo.printsRemote(socketIo.token, { id: "1", note: "长".repeat(200) });
    await expect.poll(() => feedback.toast?.title).toBe("远程打印设备不在线");
  } finally {
    socketIo.socket?.close();
    await server.close();
  }
});
