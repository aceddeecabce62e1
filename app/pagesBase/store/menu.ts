/*
 * Builds the store management section of a menu from three switches. Each row names the page it
 * opens, except the cache row, which carries a function that runs in place and opens no page. Rows
 * that a switch rules out stay in the array with `hidden` set.
 */
import type { MenuSection } from "@/components/menu/menu";
import { _suc, removeStorageSync } from "@/trait";

/** The home page then starts as on a new phone. */
function clearHomeCache() {
  // Only these three keys go; whatever else is in storage stays as it is.
  ["isCountOpen", "isCountOpenAl", "funList"].forEach(removeStorageSync);
  _suc("清除成功");
}

interface Switches {
  hasSalesmen: boolean;
  hasNumberRules: boolean;
  isAdmin: boolean;
}

/**
 * The switches are read once per call, so a changed switch shows only in a newly built menu.
 */
export const storeMenu = ({ hasSalesmen, hasNumberRules, isAdmin }: Switches): MenuSection[] => [
  {
    title: "店铺管理",
    rows: [
      { caption: "系统参数", opens: "/pagesAdvanced/sys/sys" },
      {
        caption: "门店管理",
        opens: "/pagesBase/merchant/lists",
        add: "/pagesBase/merchant/merchant",
        addRoot: "senior_add",
      },
      { caption: "职员管理", opens: "/pagesBase/user/lists", add: "/pagesBase/user/user", addRoot: "senior_add" },
      {
        caption: "业务员管理",
        hidden: !hasSalesmen,
        opens: "/pagesBase/salesman/lists",
        add: "/pagesBase/salesman/salesman",
        addRoot: "senior_add",
      },
      { caption: "权限设置", opens: "/pagesAdvanced/user/rootLists" },
      { caption: "数据授权", opens: "/pagesAdvanced/user/authLists" },
      { caption: "单号规则", hidden: !hasNumberRules, opens: "/pagesAdvanced/numberRule/lists" },
      { caption: "操作日志", opens: "/pagesAdvanced/log/lists" },
      { caption: "清除缓存", opens: clearHomeCache },
      { caption: "系统初始化", hidden: !isAdmin, opens: "/pagesAdvanced/sys/reInit" },
    ],
  },
];
