import type { RightCode } from "@contract/rights";
import type { Address } from "@/config/pages";

/** Lists whose empty view offers to add the first record. */
export const addScreens: Record<string, { page: Address; root: RightCode }> = {
  "/sale/lists": { page: "/pagesSale/sale/sale", root: "sale_add" },
  "/re_sale/lists": { page: "/pagesSale/reSale/reSale", root: "resale_add" },
  "/sor/lists": { page: "/pagesOther/sor/sor", root: "sor_add" },
  "/purchase/lists": { page: "/pagesRoom/purchase/purchase", root: "purchase_add" },
  "/bor/lists": { page: "/pagesOther/bor/bor", root: "bor_add" },
  "/re_purchase/lists": { page: "/pagesRoom/rePurchase/rePurchase", root: "repurchase_add" },
  "/allocation/lists": { page: "/pagesOther/allocation/allocation", root: "allocation_add" },
  "/room_check/lists": { page: "/pagesOther/roomCheck/roomCheck", root: "room_add" },
  "/ot_purchase/lists": { page: "/pagesRoom/otPurchase/otPurchase", root: "otpurchase_add" },
  "/ot_sale/lists": { page: "/pagesRoom/otSale/otSale", root: "otsale_add" },
  "/store/lists": { page: "/pagesSale/store/store", root: "gather_add" },
  "/customer/lists": { page: "/pagesSale/customer/customer", root: "customer_add" },
  "/warehouse/lists": { page: "/pagesSale/warehouse/warehouse", root: "basics_add" },
  "/supplier/lists": { page: "/pagesRoom/supplier/supplier", root: "basics_add" },
  "/account/lists": { page: "/pagesSale/account/account", root: "basics_add" },
};
