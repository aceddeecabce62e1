import { cfgUiFeedback } from "@/config/feedback";
import { handleNotLogin } from "./auth";
import { dropDrafts } from "./drafts";
import { _cfm, _err, _suc } from "./feedback";
import { dropHandBacks } from "./handBacks";
import { dropLastKnown } from "./lastKnown";
import { postByToken } from "./request";
import { removeStorageSync } from "./storage";

const loginKeys = [
  "token",
  "userId",
  "userName",
  "userImg",
  "userType",
  "userIsRoot",
  "rootList",
  "sysCfg",
  "isGoodsNew",
  "isPrintsNew",
];

/** Ends the login on this phone. Device settings and the home page's arrangement stay. */
export function clear() {
  dropDrafts();
  dropHandBacks();
  dropLastKnown();
  loginKeys.forEach(removeStorageSync);
  // The login may be open by then, and typed into.
  setTimeout(handleNotLogin, cfgUiFeedback.toastTime);
}

export async function does() {
  if (!(await _cfm("确定退出吗?"))) return;
  const { ok, message } = await postByToken("/logout/does");
  if (!ok) return _err(message);
  _suc("退出成功");
  clear();
}
