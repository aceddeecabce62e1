import type { Address } from "@/config/pages";
import type { QueryValues } from "@/platform/screens";
import type { GrantKey } from "@/trait";

export interface Grant {
  id: string | number;
  name: string;
}

interface GrantSection {
  /** On the server. */
  name: string;
  title: string;
  /** What stands for an empty list. */
  all: string;
  chooser: Address;
  query?: QueryValues;
  /** Where the list goes to the chooser, and comes back. */
  key: GrantKey;
}

/** The kinds of records that a user can be limited to, in the order of the screen. */
export const grantSections: readonly GrantSection[] = [
  {
    name: "merchant",
    title: "门店",
    all: "所有门店",
    chooser: "/pagesBase/merchant/lists",
    key: "merchantGrant",
  },
  {
    name: "customer",
    title: "客户",
    all: "所有客户",
    chooser: "/pagesSale/customer/lists",
    key: "customerGrant",
  },
  {
    name: "supplier",
    title: "供应商",
    all: "所有供应商",
    chooser: "/pagesRoom/supplier/lists",
    key: "supplierGrant",
  },
  {
    name: "warehouse",
    title: "仓库",
    all: "所有仓库",
    chooser: "/pagesSale/warehouse/lists",
    key: "warehouseGrant",
  },
  { name: "user", title: "职员", all: "所有职员", chooser: "/pagesBase/user/lists", key: "userGrant" },
  {
    name: "account",
    title: "资金账户",
    all: "所有账户",
    chooser: "/pagesSale/account/lists",
    key: "accountGrant",
  },
  {
    name: "db_warehouse",
    title: "调拨/库存查询 仓库",
    all: "所有仓库",
    chooser: "/pagesSale/warehouse/lists",
    query: { isDb: 1 },
    key: "dbWarehouseGrant",
  },
];
