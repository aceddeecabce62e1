import type { RightCode } from "@contract/rights";
import type { Address } from "@/config/pages";
import { onShortcut } from "@/platform/launcher";
import { checkRoot, isLogin } from "./auth";
import { jump } from "./navigation";

const targets: Record<string, { page: Address; root: RightCode }> = {
  purchase: { page: "/pagesRoom/purchase/purchase", root: "purchase_add" },
  sale: { page: "/pagesSale/sale/sale", root: "sale_add" },
  analysis: { page: "/pagesAnalysis/profit/goodsLists", root: "data_form" },
};

/** Whether a shortcut may open a screen: for who is signed in and could reach it by the menus. */
export const checkAll = (address: Address) =>
  isLogin() && Object.values(targets).some(({ page, root }) => page === address && checkRoot(root));

function touchEvent(type: unknown) {
  const target = typeof type === "string" && Object.hasOwn(targets, type) && targets[type];
  if (target && checkAll(target.page)) jump("nt", target.page);
}

/** By then the first screen stands. */
const STARTED = 800;

/** Opens what a shortcut on the phone's home screen names; anything else opens nothing. */
export const handle3dTouch = () =>
  onShortcut((given) => {
    let type: unknown;
    try {
      type = (JSON.parse(given) as { type?: unknown } | null)?.type;
    } catch {
      return;
    }
    setTimeout(() => touchEvent(type), STARTED);
  });
