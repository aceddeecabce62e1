import type { Replies } from "@contract/replies";
import { cfgApp, cfgUi } from "@/config/app";
import { cfgUiFeedback } from "@/config/feedback";
import { drawn } from "@/platform/frame";
import { nameWindow } from "@/platform/runtime";
import { isLogin } from "../../auth";
import { getInfo, postByToken, type LoadOptions, type Params, type PostOptions } from "../../request";
import { getStorageSync } from "../../storage";
import { isOpenBSnByCache, storeSysCfg, type SysCfg } from "./sysCfg";

type Id = number | string;
export interface Named {
  id: Id;
  name: string;
}

const ask = async <Path extends keyof Replies>(path: Path, ...asked: [Params?, LoadOptions?]) =>
  (await getInfo(path, ...asked))?.info;
/** What only presets or freshens a form lets its screen be drawn first. */
const askOnceDrawn: typeof ask = async (...asked) => {
  await drawn();
  return ask(...asked);
};

export async function getSysCfg(): Promise<SysCfg | undefined> {
  const sysCfg = await askOnceDrawn("/sys_cfg/get");
  if (!sysCfg) return undefined;
  storeSysCfg(sysCfg);
  nameWindow(String(sysCfg.sys_name || cfgApp.title));
  return sysCfg;
}

export const isOpenBSn = async () => ((await getSysCfg()) ? isOpenBSnByCache() : undefined);

/** The next number of a kind of bill ("XSD") and the token that lets it be saved once. */
export async function getNumber(module: string) {
  const info = await askOnceDrawn("/number/get", { module });
  return info && { number: info.number, newToken: info.new_token ?? "" };
}

export const getAllWare = () => askOnceDrawn("/Warehouse/all");

/** `info` is the default warehouse of that kind of bill; without an id there is none. */
export const getWareState = (module = "") => askOnceDrawn("/Warehouse/state", { module });

export const getSupplierState = () => askOnceDrawn("/supplier/state");
export const getCustomerState = () => askOnceDrawn("/customer/state");
export const getAccountState = () => askOnceDrawn("/account/state");
export const getSalesmanState = () => askOnceDrawn("/salesman/state");
/** "g" for types of income, "p" for types of expense. */
export const getGpTypeState = (kind: "g" | "p") => askOnceDrawn("/gp_type/state", { type: kind === "g" ? 1 : 2 });

export const getCustomerInfo = (id: Id) =>
  ask("/customer/getInfo", { id }, { errText: "客户资料获取失败，请核对收货信息" });

export interface ReferenceQuery {
  /** The `chooseType` of the bill. */
  type: number;
  saleType: string;
  /** The goods. */
  id: Id;
  attr: Id;
  warehouse: Id;
  /** The customer or supplier. */
  person: Id;
  unit?: Id;
  isPackdis?: 1;
}
export const getReference = (query: ReferenceQuery, loading: PostOptions["loading"] = true, errText = "") =>
  ask("/goods/getReference", { ...query }, { loading, errText });

interface CodeQuery {
  /** The `chooseType` of the bill. */
  type: number;
  code: string;
  warehouse: Id;
  person: Id;
  saleType: string;
  isPackdis?: 1;
  /** Of a return made from a sale. */
  sale_id?: Id;
}
export const getGoodsByCode = (query: CodeQuery) =>
  ask("/goods/getByCode", { ...query }, { loading: true, errText: cfgUiFeedback.errScanTips });

/** What is known in public about a barcode. Of an unknown one, 1 tells the user so, 2 gives an empty name. */
export const codeSearch = (id: string, showTips: 0 | 1 | 2 = 1) => ask("/goods/codeSearch", { id, showTips });

/** A line for whoever looks into a printer that will not connect; nobody waits for it. */
export const recordLog = (content: string) => void postByToken("/app/recordLog", { content }, { loading: false });

/** "" when the address asks for neither: the screen keeps the mode it has. */
export const initPageType = ({ pageType }: { readonly pageType?: string }) =>
  pageType === "lists" || pageType === "choose" ? pageType : "";

interface LoginUser {
  userId: Id;
  userName: string;
  userImg: string | false;
  userIsRoot: unknown;
}
export function getLoginUser(): LoginUser | undefined {
  const userId = getStorageSync<Id>("userId");
  const userName = getStorageSync<string>("userName");
  if (!userId || !userName) return undefined;
  return { userId, userName, userImg: getStorageSync<string>("userImg"), userIsRoot: getStorageSync("userIsRoot") };
}

/** Who is shown at the head of the screens: the user, or the application itself while nobody is signed in. */
export function getUser() {
  const appName = cfgApp.name;
  if (!isLogin()) return { userId: 0, userName: appName, userImg: cfgUi.defaultHead, appName };
  const user = getLoginUser();
  return user && { ...user, userImg: user.userImg || cfgUi.defaultHead, appName };
}

export const getShownUser = () =>
  getUser() ?? { userId: 0, userName: "请登录", userImg: cfgUi.defaultHead, appName: cfgApp.name };
