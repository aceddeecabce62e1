/*
 * Holds the one connection to the printing server together with its status, token and ticket, in a
 * reactive object that all callers share. A print goes out at once when the status is "loginSuc";
 * otherwise `checkStatus` may offer to connect, and the print waits as the `onLogin` of
 * `createSocket`. Each "connect" triggers a login, whose reply brings the ticket that prints must
 * carry. The functions read and write `socketIo`, not `state`, so that views notice the changes.
 */
import { signatureOf, type RemotePrintMessage } from "@contract/remotePrint";
import { shallowReactive } from "vue";
import { cfgRequest } from "@/config/app";
import { openSocket, type EventSocket } from "@/platform/socket";
import { _cfm, _toast } from "./feedback";

export const socketStatusMap = {
  init: "初始化中...",
  connecting: "连接中...",
  connect: "连接成功",
  disconnect: "连接断开",
  reconnecting: "重连中...",
  reconnect: "重连成功",
  loginFail: "登录失败",
  loginSuc: "登录成功",
} as const;
type Status = keyof typeof socketStatusMap;

const SHOWN = 2000;
const showSuc = (text: string) => _toast("success", text, SHOWN);
const showErr = (text: string) => _toast("none", text, SHOWN);
async function showCfm(text: string, onConfirm: () => void, onCancel = () => {}) {
  if (await _cfm(text, { title: "操作提示" })) onConfirm();
  else onCancel();
}

/**
 * Starting values only: they are copied into `socketIo`, and later changes here would reach
 * nobody.
 */
const state = {
  socket: undefined as EventSocket | undefined,
  socketCurStatus: "init" as Status,
  socketCurStatusStr: "",
  server: "",
  appKey: "",
  token: "",
  ticket: "",
};

function setStatus(status: Status) {
  socketIo.socketCurStatus = status;
  socketIo.socketCurStatusStr = socketStatusMap[status];
}

/**
 * Gives "" for everything but a success with a ticket. The text `null` is valid JSON and does not
 * throw, hence the `?.`.
 */
function ticketOf(text: string): string {
  try {
    const reply = JSON.parse(text) as { state?: string; ticket?: string } | null;
    return (reply?.state === "success" && reply.ticket) || "";
  } catch {
    return "";
  }
}

function getDataRet(body: Record<string, unknown> = {}, withTicket = false): string {
  const { appKey, token, ticket } = socketIo;
  const header = { app_key: appKey, timeStamp: Date.now(), token, ...(withTicket && { ticket }) };
  const signature = signatureOf(header, body, cfgRequest.app_secret);
  return JSON.stringify({ header: { ...header, signature }, body } satisfies RemotePrintMessage);
}

/**
 * Drops the message when the line is down; nothing is queued for later.
 */
function send(event: "login" | "prints", text: string) {
  if (socketIo.socket?.isConnected()) socketIo.socket.emit(event, text);
}
const login = () => send("login", getDataRet());

/** Connects to the printing server and signs in there; `onLogin` runs once, however often the connection breaks. */
function createSocket(token = "", onLogin?: () => void): boolean {
  Object.assign(socketIo, { server: cfgRequest.socketIoServer, appKey: cfgRequest.app_key, token });
  if (!token) {
    showErr("token非法无法创建连接");
    return false;
  }
  // Leaves the status as it is but fills in its text, which is empty until the first call.
  setStatus(socketIo.socketCurStatus);
  socketIo.socket?.close();
  let waiting = onLogin;
  const received: Partial<Record<string, (text: string) => void>> = {
    loginSuc(text) {
      const ticket = ticketOf(text);
      if (!ticket) return;
      socketIo.ticket = ticket;
      setStatus("loginSuc");
      // Cleared before it runs, so that the sign-in after a broken connection finds nothing left
      // to do.
      const then = waiting;
      waiting = undefined;
      then?.();
    },
    loginFail: () => setStatus("loginFail"),
    printsAccept: () => showSuc("请求已发送"),
    printerNotOnLine: () => showErr("远程打印设备不在线"),
  };
  socketIo.socket = openSocket(socketIo.server, {
    report(what) {
      setStatus(what);
      // A new connection is not signed in yet, so this also runs after a break. "reconnect" merely
      // changes the status.
      if (what === "connect") login();
    },
    receive: (event, text) => received[event]?.(text),
  });
  return true;
}

/** Whether prints can be asked for. If not, the person may connect, or is told to try later. */
function checkStatus(token: string, offerConnect = true, onLogin?: () => void): boolean {
  if (socketIo.socketCurStatus === "loginSuc") return true;
  // Not waited for: the caller gets false at once, and its work goes on through `onLogin`.
  if (offerConnect) void showCfm("连接未建立,是否立即建立?", () => createSocket(token, onLogin));
  else showErr("连接未建立请稍后重试");
  return false;
}

/**
 * `token` counts only for a new connection; over a signed-in one the header carries the token
 * given to `createSocket`. The retry passes `isRetry`, so a second failure ends in a message, not
 * in another question.
 */
function printsRemote(token: string, body: Record<string, unknown> = {}, isRetry = false) {
  const again = () => {
    showSuc("建立成功");
    printsRemote(token, body, true);
  };
  if (socketIo.socket && socketIo.socketCurStatus === "loginSuc") send("prints", getDataRet(body, true));
  else checkStatus(token, !isRetry, again);
}

/** Asks the printing server to print on the user's remote printer. All screens share one connection. */
export const socketIo = shallowReactive({
  ...state,
  createSocket,
  printsRemote,
  checkStatus,
  login,
  getDataRet,
  showSuc,
  showErr,
  showCfm,
});
