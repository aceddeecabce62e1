import type { Address } from "@/config/pages";
import { isRootOk, isRootOks, type Root } from "../../auth";
import { _err } from "../../feedback";
import { asAddress, jump } from "../../navigation";
import { getStorageSync } from "../../storage";
import { isCanLy } from "./sysCfg";

/** A function that the home page can offer. */
export interface FunItem {
  name: string;
  icon: string;
  page: string;
  /** Where a new record is added. */
  pageOp?: string;
  /** Codes joined by "&" are needed together. */
  root: string;
}
interface FunGroup {
  name: string;
  list: FunItem[];
}

const iconOf = (stem: string) => `/skin_old/images/misc/icon_${stem}@3x.png?v=1`;

/** `stem` names the picture that is stored with a choice. What a tile shows stands in `components/tile-grid/tile.ts`. */
const item = (name: string, stem: string, root: Root, page: Address, pageOp?: Address): FunItem => ({
  name,
  icon: iconOf(stem),
  page,
  ...(pageOp && { pageOp }),
  root,
});

/** Some companies say that goods go out and come in, not that they are sold and bought. */
function billNames(): Record<string, string> {
  const [sale, purchase] = isCanLy() ? ["出库", "入库"] : ["销售", "进货"];
  return {
    sor_form: `${sale}订单`,
    sale_form: sale!,
    resale_form: `${sale}退货`,
    bor_form: `${purchase}订单`,
    purchase_form: purchase!,
    repurchase_form: `${purchase}退货`,
  };
}

const bill = (stem: string, root: Root, page: Address, pageOp: Address) =>
  item(billNames()[root]!, stem, root, page, pageOp);

/** All functions by area. Rights are not applied. */
export const getFunList = (): FunGroup[] => [
  {
    name: "销售",
    list: [
      bill("销售预定", "sor_form", "/pagesOther/sor/lists", "/pagesOther/sor/sor"),
      bill("销售列表", "sale_form", "/pagesSale/sale/lists", "/pagesSale/sale/sale"),
      bill("销售退货", "resale_form", "/pagesSale/reSale/lists", "/pagesSale/reSale/reSale"),
      item("商品", "价格查询", "basics_form", "/pagesMain/goods/lists", "/pagesMain/goods/goods"),
      item("客户", "客户", "customer_form", "/pagesSale/customer/lists", "/pagesSale/customer/customer"),
      item("储值", "收款", "gather_form", "/pagesSale/store/lists", "/pagesSale/store/store"),
    ],
  },
  {
    name: "进货",
    list: [
      bill("进货预定", "bor_form", "/pagesOther/bor/lists", "/pagesOther/bor/bor"),
      bill("进货列表", "purchase_form", "/pagesRoom/purchase/lists", "/pagesRoom/purchase/purchase"),
      bill("进货退货", "repurchase_form", "/pagesRoom/rePurchase/lists", "/pagesRoom/rePurchase/rePurchase"),
      item("供应商", "供应商", "basics_form", "/pagesRoom/supplier/lists", "/pagesRoom/supplier/supplier"),
    ],
  },
  {
    name: "库存",
    list: [
      item("库存查询", "库存查询", "room_add", "/pagesRoom/room/lists"),
      item(
        "盘点",
        "盘点",
        "otpurchase_form&otsale_form",
        "/pagesOther/roomCheck/lists",
        "/pagesOther/roomCheck/roomCheck",
      ),
      item("调拨", "调拨", "allocation_form", "/pagesOther/allocation/lists", "/pagesOther/allocation/allocation"),
      item("组装拆分", "拆分", "packdis_form", "/pagesOther/packdis/lists", "/pagesOther/packdis/packdis"),
      item(
        "其它入库",
        "进货列表",
        "otpurchase_form",
        "/pagesRoom/otPurchase/lists",
        "/pagesRoom/otPurchase/otPurchase",
      ),
      item("其它出库", "销售列表", "otsale_form", "/pagesRoom/otSale/lists", "/pagesRoom/otSale/otSale"),
    ],
  },
  {
    name: "财务",
    list: [
      item("客户欠款", "客户对账", "gather_form", "/pagesFinance/receivableArrears/lists"),
      item("收款", "收款列表", "gather_form", "/pagesFinance/gather/lists", "/pagesFinance/gather/gather"),
      item("供应商欠款", "供应商对账", "payment_form", "/pagesFinance/payArrears/lists"),
      item("付款", "付款列表", "payment_form", "/pagesFinance/payment/lists", "/pagesFinance/payment/payment"),
      item("其他收入", "其他收入列表", "otgather_form", "/pagesOther/otGather/lists", "/pagesOther/otGather/otGather"),
      item(
        "其他支出",
        "其他支出列表",
        "otpayment_form",
        "/pagesOther/otPayment/lists",
        "/pagesOther/otPayment/otPayment",
      ),
    ],
  },
  {
    name: "其他查询",
    list: [
      item("库存预警", "库存预警", "room_add", "/pagesRoom/roomWarning/lists"),
      item("批次查询", "批次查询", "room_add", "/pagesRoom/batch/lists"),
      item("保质期查询", "保质期查询", "room_add", "/pagesRoom/roomExpire/lists"),
      item("串码跟踪", "库存统计", "data_form", "/pagesRoom/serial/track"),
    ],
  },
];

const homeDefaults: Address[] = [
  "/pagesSale/sale/lists",
  "/pagesRoom/purchase/lists",
  "/pagesMain/goods/lists",
  "/pagesSale/reSale/lists",
  "/pagesSale/customer/lists",
  "/pagesRoom/room/lists",
  "/pagesFinance/receivableArrears/lists",
  "/pagesRoom/supplier/lists",
];

/** The functions on the home page: the user's own choice, or the defaults that the user may open. */
export function getAlList(reset = false): FunItem[] {
  const stored = getStorageSync<FunItem[]>("funList");
  if (reset || !Array.isArray(stored) || !stored.length) {
    const all = getFunList().flatMap(({ list }) => list);
    return homeDefaults.map((page) => all.find((entry) => entry.page === page)!).filter(({ root }) => isRootOk(root));
  }
  const names = billNames();
  // Lists saved long ago may hold entries without a right.
  return stored.map((entry) => ({ ...entry, root: entry.root ?? "", name: names[entry.root] ?? entry.name }));
}

/** Opens the list of a function, or its editor for who may only add. */
export function funJump(entry: FunItem) {
  if (isRootOk(entry.root)) jump("nt", asAddress(entry.page));
  else if (entry.pageOp && isRootOks(entry)) jump("nt", asAddress(entry.pageOp));
  else _err("抱歉您无此功能权限");
}
