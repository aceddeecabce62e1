import { md5 } from "js-md5";

export interface ServerReply {
  /** "success" or "error"; anything else is no answer of this server. */
  state: string;
  info?: unknown;
  msg?: string;
  /**
   * "tokenExpire": the login is no longer valid. "savedBefore": this form was saved, with other content.
   * "doneBefore": the bill is in the wanted state already, or gone.
   */
  code?: string;
  /** 1: the user was removed. */
  isDel?: number | string;
  extInfo?: Record<string, unknown>;
  count?: number;
  /** The saved row as its list shows it, after an edit. */
  newInfo?: unknown;
}

export function makeSignature(params: Record<string, string>, secret: string): string {
  const names = Object.keys(params).filter((name) => name !== "signature");
  return md5(names.sort().reduce((text, name) => text + name + params[name], "") + secret);
}
