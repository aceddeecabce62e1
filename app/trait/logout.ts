import { authRoutes } from "@/config/routes";
import { cfgUiFeedback } from "@/config/feedback";
import { _cfm, _err, _suc } from "./feedback";
import { jump } from "./navigation";
import { postByToken } from "./request";
import { dropPicks, removeStorageSync } from "./storage";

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
  loginKeys.forEach(removeStorageSync);
  dropPicks();
  setTimeout(() => jump("rl", authRoutes.notLogin.page), cfgUiFeedback.toastTime);
}

export async function does() {
  if (!(await _cfm("确定退出吗?"))) return;
  const { ok, message } = await postByToken("/logout/does");
  if (!ok) return _err(message);
  _suc("退出成功");
  clear();
}
