import { cfgUiFeedback } from "@/config/feedback";
import { _cfm, _err, _suc } from "./feedback";
import { clear } from "./logout";
import { postByToken, type Params } from "./request";

/** With a message: the user was removed, and confirms that the login on this phone ends. */
export async function _errNet(removed = false, message = "") {
  if (!removed) _err(cfgUiFeedback.errNetTips);
  else if (await _cfm(`${message}，点确定进行处理`)) clear();
}

/** Asks, posts, tells the outcome. true when it was done; after a lost reply `onLost` finds out. */
export async function _opCfm(content: string, path: string, params: Params, onLost?: () => unknown): Promise<boolean> {
  if (!(await _cfm(content))) return false;
  const { ok, message, isLost } = await postByToken(path, params);
  if (ok) _suc(message);
  else _err(message);
  if (isLost) void onLost?.();
  return ok;
}

export const _delCfm = (path: string, params: Params, onLost?: () => unknown) =>
  _opCfm(cfgUiFeedback.delCfmContentDefault, path, params, onLost);
