import type { BillKind } from "@contract/bills";
import { billRight, type BillAction } from "@contract/billRights";
import type { Replies } from "@contract/replies";
import { isAllowed, type RightCode } from "@contract/rights";
import { shallowRef } from "vue";
import { authRoutes } from "@/config/routes";
import { stack } from "@/platform/screens";
import { suspendDrafts } from "./drafts";
import { closeFeedback } from "./feedback";
import { jump } from "./navigation";
import { getStorageSync, setStorageSync } from "./storage";

export const isLogin = () => getStorageSync("token") !== false;

export const authLogin = () => {
  if (!isLogin()) handleNotLogin();
};

/** Several replies of one screen may find the login ended; the login screen is opened once. */
const goingToLogin = new WeakSet<object>();

export function handleNotLogin() {
  const screen = stack.top();
  const { method, page } = authRoutes.notLogin;
  const here = screen ?? stack; // no screen yet: the start has found the login ended
  if (goingToLogin.has(here) || screen?.address === page) return;
  goingToLogin.add(here);
  suspendDrafts();
  while (closeFeedback()); // a question, a choice or the camera would stand over the login
  jump(method, page);
  setTimeout(() => goingToLogin.delete(here), 2000);
}

export const isOwner = () => Number(getStorageSync("userType")) === 1;

/** Two codes hide prices from whoever holds them; all others grant something. */
const hidesPrices = (code: RightCode) => code === "purchase_price" || code === "sale_price";

type RootList = Replies["/app/getRoot"]["rootList"];

const lastRights = shallowRef("");
/** Whatever goes by them is drawn again once they are others, also on screens that stay open. */
export function storeRights(rootList: RootList) {
  setStorageSync("rootList", rootList);
  lastRights.value = JSON.stringify(rootList);
}

export function checkRoot(code: RightCode): boolean {
  if (isOwner()) return !hidesPrices(code);
  void lastRights.value;
  const rootList = getStorageSync<RootList>("rootList");
  return !!rootList && rootList.some(({ name }) => name === code);
}

/** What the buttons of a bill, its list and its ledger rows go by. */
export const mayDo = (kind: BillKind, action: BillAction) => isAllowed(billRight(kind, action), checkRoot);

/** Codes joined by "&" are needed together. */
export type Root = RightCode | `${RightCode}&${RightCode}`;
/** Entries that a phone has stored are texts. */
export const isRootOk = (codes: string) => (codes.split("&") as RightCode[]).every(checkRoot);

interface RootEntry {
  root: string;
  pageOp?: string;
}
/** A function that also has an editor is open to whoever may only add. */
export const isRootOks = ({ root, pageOp }: RootEntry) =>
  isRootOk(root) || (!!pageOp && isRootOk(root.replace("_form", "_add")));

/** Without a stored list of rights nobody knows what to show, so nothing is shown. */
const isHidden = (code: RightCode) => !isOwner() && (getStorageSync("rootList") === false || checkRoot(code));
export const isHidePrice = () => isHidden("purchase_price");
export const isHideSalePrice = () => isHidden("sale_price");
