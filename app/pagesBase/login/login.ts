import type { Replies } from "@contract/replies";
import type { Login } from "@contract/replies/logins";
import { authRoutes } from "@/config/routes";
import { cfgUiFeedback } from "@/config/feedback";
import { whileHere } from "@/platform/screens";
import { dropSecret, keepSecret, readSecret } from "@/platform/secrets";
import {
  _err,
  _suc,
  dropLastKnown,
  fetchRights,
  getStorageSync,
  jump,
  post,
  removeStorageSync,
  setStorageSync,
} from "@/trait";
import { takeOwnHome } from "./ownHome";

const PASSWORD = "login_password";

interface Account {
  username: string;
  password: string;
}

export async function readRemembered(): Promise<Account & { remember: boolean }> {
  return {
    username: String(getStorageSync("login_username") || ""),
    password: await readSecret(PASSWORD).catch(() => ""),
    remember: getStorageSync("login_record") !== false,
  };
}

async function remember({ username, password }: Account) {
  setStorageSync("login_username", username);
  setStorageSync("login_record", 1);
  await keepSecret(PASSWORD, password);
}

async function forget() {
  removeStorageSync("login_username");
  removeStorageSync("login_record");
  await dropSecret(PASSWORD);
}

/** Rights and settings of an earlier user go at once: they must not stand beside the new login. */
function storeLogin(reply: Login) {
  removeStorageSync("rootList");
  removeStorageSync("sysCfg");
  const { token, userId, userName, userImg, userType, isRoot, isGoodsNew, isPrintsNew } = reply;
  if (getStorageSync("userId") !== userId) dropLastKnown(); // another one's login had ended by itself
  const keys = { token, userId, userName, userImg, userType, userIsRoot: isRoot, isGoodsNew, isPrintsNew };
  for (const [key, value] of Object.entries(keys)) setStorageSync(key, value);
  takeOwnHome(String(userId));
  if (reply.fun_list) {
    try {
      setStorageSync("funList", JSON.parse(reply.fun_list));
    } catch {
      // the arrangement of the home page is no reason to keep anybody out
    }
  }
  for (const name of reply.module_list.split(",").filter(Boolean)) setStorageSync(name, "1");
}

export async function signIn(account: Account, remembering: boolean) {
  // A device that refuses to keep a secret still signs in.
  await (remembering ? remember(account) : forget()).catch(() => {});
  const login = await post("/login/does", { ...account });
  if (!login.reply || !login.ok) return _err(login.message);
  await enterApp(login.reply.info as Replies["/login/does"]);
}

/** Goes on as the user who has signed in, or was signed in by phone; false when his rights did not come. */
export async function enterApp(login: Login): Promise<boolean> {
  storeLogin(login);
  if (!(await fetchRights())) return false;
  _suc("登录成功");
  whileHere(cfgUiFeedback.toastTime, () => jump(authRoutes.login.method, authRoutes.login.page));
  // Until then the button stays busy: a second login would take the rights away from the home page that opens.
  await new Promise((done) => setTimeout(done, cfgUiFeedback.toastTime));
  return true;
}
