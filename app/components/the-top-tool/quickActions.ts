import { checkRoot } from "@/trait/auth";
import { _err } from "@/trait/feedback";
import { jump } from "@/trait/navigation";
import { postByToken } from "@/trait/request";
import { _scan } from "@/trait/scanner";
import { getStorageSync } from "@/trait/storage";
import type { IconName } from "../app-icon/icons";

export interface QuickAction {
  title: string;
  op: "addSale" | "addPur" | "addGoods" | "scan" | "close";
  icon: IconName;
  weight?: boolean;
}

/** `isLy`: goods go out and come in, they are not sold and bought. */
export function quickActions(isLy: boolean): QuickAction[] {
  const allowed: (QuickAction | false)[] = [
    checkRoot("sale_add") && { title: `${isLy ? "出库" : "销售"}开单`, op: "addSale", icon: "sale" },
    checkRoot("purchase_add") && { title: `${isLy ? "入库" : "进货"}开单`, op: "addPur", icon: "buy" },
    checkRoot("basics_add") && { title: "录商品", op: "addGoods", icon: "goods" },
    { title: "扫码登录", op: "scan", icon: "computer", weight: true },
    { title: "关闭", op: "close", icon: "close" },
  ];
  return allowed.filter((action) => action !== false);
}

/** Signs a PC in: it shows a code, and the next screen asks whether it may. */
async function scanToLogin() {
  const code = await _scan();
  if (!code) return;
  const { ok, message } = await postByToken("/login/scan", { code, op: "scan" });
  if (ok) jump("nt", "/pagesBase/login/confirmPc", { code });
  else _err(message);
}

const steps: Record<QuickAction["op"], () => unknown> = {
  addSale: () => jump("nt", "/pagesSale/sale/sale"),
  addPur: () => jump("nt", "/pagesRoom/purchase/purchase"),
  addGoods: () => jump("nt", "/pagesMain/goods/goods"),
  scan: scanToLogin,
  close: () => {},
};
export const act = ({ op }: QuickAction) => void steps[op]();

/** The platform's scanner comes first; the other one is opened by the bill itself. */
export async function scanToSell() {
  if (getStorageSync("scanCodeMode") !== "wx") return void jump("nt", "/pagesSale/sale/sale", { isScan: 1 });
  const scanResult = await _scan();
  if (scanResult) jump("nt", "/pagesSale/sale/sale", { isScan: 1, scanResult });
}
