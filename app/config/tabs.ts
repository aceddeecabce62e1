/*
 * Lists the tabs in a fixed order. The start-up code addresses positions 1 and 2 as sales and
 * stock, so moving a row here affects it too.
 */
import type { Address } from "./pages";

export const tabs = [
  { name: "首页", page: "/pages/index/index", icon: "home" },
  { name: "销售", page: "/pages/nav/sale", icon: "sale" },
  { name: "库存", page: "/pages/nav/room", icon: "stock" },
  { name: "财务", page: "/pages/nav/finance", icon: "finance" },
  { name: "分析", page: "/pages/nav/analysis", icon: "analysis" },
  { name: "我的", page: "/pages/nav/my", icon: "me" },
] as const satisfies { name: string; page: Address; icon: string }[];
