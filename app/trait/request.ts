import type { Replies } from "@contract/replies";
import { makeSignature, type ServerReply } from "@contract/call";
import { cfgApp, cfgRequest } from "@/config/app";
import { cfgUiFeedback } from "@/config/feedback";
import { isOnline, postForm } from "@/platform/network";
import { _err, _hideLoading, _loading, _toast } from "./feedback";
import { getToken } from "./storage";

export type Params = Record<string, string | number | boolean | null | undefined>;
export type { ServerReply };

export interface Posted {
  ok: boolean;
  /** "" when there is nothing to show. */
  message: string;
  reply?: ServerReply;
  /** There is nothing more to tell the user: he has been told, as of an ended login, or need not know. */
  isTold?: true;
  /** No reply has come: the server may have done it. */
  isLost?: true;
}

export interface PostOptions {
  /** true shows "处理中...", a text shows itself. */
  loading?: boolean | string;
  /** The screen tells why there is no answer: the words come with the result, not over the screen. */
  isQuiet?: boolean;
}

/** What is to happen when the server no longer knows the login; given at start by the floor above. */
let loginEnded = { expired: () => {}, removed: (_message: string) => {} };
export const onLoginEnd = (steps: typeof loginEnded) => {
  loginEnded = steps;
};

export const createApiLink = (path: string) => (path.includes("http") ? path : cfgRequest.domain + path);

/** Adds what signs a call. The caller's record stays as it is; pairs in the path's own query join the fields. */
export function perfectDataObject(path: string, params: Params) {
  const [link = "", query = ""] = path.split("?");
  const dataObject: Record<string, string> = {};
  // Comes first: the server reads a long form to its end only when it has found a login by then.
  if (params.token !== undefined) dataObject.token = "";
  for (const [name, value] of Object.entries(params)) dataObject[name] = String(value ?? "");
  for (const pair of query.split("&").filter(Boolean)) {
    const [name = "", ...value] = pair.split("=");
    dataObject[name] = value.join("=");
  }
  dataObject.app_key = cfgRequest.app_key;
  dataObject.timeStamp = String(Date.now());
  dataObject.signature = makeSignature(dataObject, cfgRequest.app_secret);
  return { link, dataObject };
}

const messageOf = (reply: ServerReply) => String(("info" in reply ? reply.info : reply.msg) ?? "");

const told = (): Posted => ({ ok: false, message: "", isTold: true });

/** Nothing was sent. A quiet caller takes the words and tells them himself. */
function offline(isQuiet = false): Posted {
  if (isQuiet) return { ok: false, message: cfgUiFeedback.errNetTips };
  _toast("none", cfgUiFeedback.errNetTips);
  return told();
}

/** It was sent, and no reply has come. */
function lost(isQuiet = false): Posted {
  if (isQuiet) return { ok: false, message: cfgUiFeedback.errNetTips, isLost: true };
  _err(cfgUiFeedback.errNetTips);
  return { ok: false, message: "", isLost: true };
}

/** How a reply ends the login, if it does. */
function loginEndOf(reply: ServerReply): "expired" | "removed" | undefined {
  if (reply.code === "tokenExpire") return "expired";
  return Number(reply.isDel) === 1 ? "removed" : undefined;
}

/** Turns a reply into a result; what concerns the login itself is dealt with here. `token` is the one that was sent. */
function handleReply(reply: ServerReply | null, token: Params[string], isQuiet?: boolean): Posted {
  _hideLoading();
  if (reply?.state === "success") return { ok: true, message: textOf(reply), reply };
  if (reply?.state !== "error") return lost(isQuiet);
  const message = messageOf(reply);
  const ending = loginEndOf(reply);
  if (!ending) return { ok: false, message, reply };

  // A late reply to an earlier login: the user has signed in anew since, and that login goes on.
  const isEarlierLogin = token !== undefined && token !== getToken();
  if (isEarlierLogin) return told();

  if (ending === "removed") {
    loginEnded.removed(message);
  } else {
    _err(message);
    setTimeout(loginEnded.expired, cfgUiFeedback.toastTime);
  }
  return told();
}

/** A payload is no message. */
const textOf = (reply: ServerReply) => (typeof reply.info === "object" && reply.info ? "" : messageOf(reply));

/** The `save_key` of each form that was sent and not answered: it may be stored. */
export const unansweredSaves = new Set<string>();

/** Posts without a token: the login itself. */
export async function post(
  path: string,
  params: Params = {},
  { loading = true, isQuiet }: PostOptions = {},
): Promise<Posted> {
  if (!isOnline()) return offline(isQuiet);
  const { link, dataObject } = perfectDataObject(path, params);
  if (loading) _loading(loading === true ? cfgUiFeedback.loadingTips : loading);
  const saveKey = String(params.save_key ?? "");
  if (saveKey) unansweredSaves.add(saveKey);
  try {
    const reply = (await postForm(createApiLink(link), new URLSearchParams(dataObject))) as ServerReply | null;
    if (cfgApp.env === "dev") console.debug(path, reply?.state);
    const posted = handleReply(reply, params.token, isQuiet);
    if (posted.reply && posted.reply.code !== "savedBefore") unansweredSaves.delete(saveKey);
    return posted;
  } catch {
    return lost(isQuiet);
  }
}

export const postByToken = (path: string, params: Params = {}, options?: PostOptions) =>
  post(path, { ...params, token: getToken() }, options);

interface Info<T> {
  info: T;
  extInfo: Record<string, unknown>;
}

/** Takes the server's words. */
export type OnRefused = (why: string) => void;

export interface LoadOptions extends PostOptions {
  errText?: string;
  onRefused?: OnRefused;
}

/** Loads one record; undefined once the user has been told why there is none. What it holds is known by its path. */
export async function getInfo<Path extends keyof Replies>(
  path: Path,
  params: Params = {},
  { loading = false, errText = "", onRefused, isQuiet }: LoadOptions = {},
): Promise<Info<Replies[Path]> | undefined> {
  const posted = await postByToken(path, params, { loading: loading === true ? "加载中..." : loading, isQuiet });
  const { ok, message, reply } = posted;
  if (ok && reply && "info" in reply) return { info: reply.info as Replies[Path], extInfo: reply.extInfo ?? {} };
  onRefused?.(message);
  if (!posted.isTold && !isQuiet) _err(message || errText || cfgUiFeedback.getInfoErrTips);
  return undefined;
}

/** The same for a form, which tells in its own place why it is not there. */
export const getEditInfo = <Path extends keyof Replies>(path: Path, params: Params, onRefused: OnRefused) =>
  getInfo(path, params, { onRefused, isQuiet: true });

/**
 * A link to a file or a web page, signed for this moment: build it anew for each use.
 * A viewing token that is given stands in place of the login's.
 */
export function getFullLink(path: string, params: Params = {}): string {
  const { link, dataObject } = perfectDataObject(path, { token: getToken(), ...params });
  return `${createApiLink(link)}?${new URLSearchParams(dataObject)}`;
}
