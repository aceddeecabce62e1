import type { MenuRow, MenuSection } from "@/components/menu/menu";
import { jump } from "@/trait";

const warehouses: MenuRow = {
  caption: "仓库",
  icon: "warehouse",
  opens: "/pagesSale/warehouse/lists",
  root: "basics_form",
  add: "/pagesSale/warehouse/warehouse",
  addRoot: "basics_add",
};
const accounts: MenuRow = {
  caption: "结算账号",
  icon: "account",
  opens: "/pagesSale/account/lists",
  rowRoot: "basics_form&eft_form",
  add: "/pagesSale/account/account",
};

const auxiliary = { root: "auxiliary_form", addRoot: "auxiliary_add" };
const dictionaries: MenuRow[] = [
  {
    caption: "商品分类",
    opens: "/pagesBase/goodsClass/lists",
    add: "/pagesBase/goodsClass/goodsClass",
    ...auxiliary,
  },
  { caption: "属性设置", opens: "/pagesBase/attribute/lists", add: "/pagesBase/attribute/attribute", ...auxiliary },
  { caption: "计量单位", opens: "/pagesBase/unit/lists", add: "/pagesBase/unit/unit", ...auxiliary },
  { caption: "商品品牌", opens: "/pagesBase/brand/lists", add: "/pagesBase/brand/brand", ...auxiliary },
];

/** `isLy`: goods go out and come in, they are not sold and bought. */
export const saleMenu = ({ isLy, isCz }: { isLy: boolean; isCz: boolean }): MenuSection[] => [
  {
    title: "销售",
    rows: [
      {
        caption: isLy ? "出库预定" : "销售预定",
        icon: "order",
        opens: "/pagesOther/sor/lists",
        root: "sor_form",
        add: "/pagesOther/sor/sor",
        addRoot: "sor_add",
      },
      {
        caption: isLy ? "出库" : "销售",
        icon: "sale",
        opens: "/pagesSale/sale/lists",
        root: "sale_form",
        add: "/pagesSale/sale/sale",
        addRoot: "sale_add",
      },
      {
        caption: isLy ? "出库退货" : "销售退货",
        icon: "saleReturn",
        opens: "/pagesSale/reSale/lists",
        root: "resale_form",
        add: "/pagesSale/reSale/reSale",
        addRoot: "resale_add",
      },
      {
        caption: "客户列表",
        icon: "customer",
        opens: "/pagesSale/customer/lists",
        root: "customer_form",
        add: "/pagesSale/customer/customer",
        addRoot: "customer_add",
      },
      {
        caption: "客户储值",
        icon: "stored",
        hidden: !isCz || isLy,
        opens: "/pagesSale/store/lists",
        root: "gather_form",
        add: "/pagesSale/store/store",
        addRoot: "gather_add",
      },
    ],
  },
  {
    title: "资料",
    rows: [
      warehouses,
      accounts,
      { caption: "辅助资料", icon: "base", opens: "/pages/nav/base", rowRoot: "auxiliary_form" },
    ],
  },
];

export const roomMenu = ({ isLy }: { isLy: boolean }): MenuSection[] => [
  {
    title: "商品库",
    rows: [
      {
        caption: "商品列表",
        icon: "goods",
        opens: "/pagesMain/goods/lists",
        root: "basics_form",
        add: "/pagesMain/goods/goods",
        addRoot: "basics_add",
      },
    ],
  },
  {
    title: "进货",
    area: "buy",
    rows: [
      {
        caption: isLy ? "入库预定" : "进货预定",
        icon: "order",
        opens: "/pagesOther/bor/lists",
        root: "bor_form",
        add: "/pagesOther/bor/bor",
        addRoot: "bor_add",
      },
      {
        caption: isLy ? "入库" : "进货",
        icon: "buy",
        opens: "/pagesRoom/purchase/lists",
        root: "purchase_form",
        add: "/pagesRoom/purchase/purchase",
        addRoot: "purchase_add",
      },
      {
        caption: isLy ? "入库退货" : "进货退货",
        icon: "buyReturn",
        opens: "/pagesRoom/rePurchase/lists",
        root: "repurchase_form",
        add: "/pagesRoom/rePurchase/rePurchase",
        addRoot: "repurchase_add",
      },
      {
        caption: "供应商",
        icon: "supplier",
        opens: "/pagesRoom/supplier/lists",
        rowRoot: "basics_add",
        add: "/pagesRoom/supplier/supplier",
      },
    ],
  },
  {
    title: "库存",
    area: "stock",
    rows: [
      {
        caption: "调拨",
        icon: "transfer",
        opens: "/pagesOther/allocation/lists",
        root: "allocation_form",
        add: "/pagesOther/allocation/allocation",
        addRoot: "allocation_add",
      },
      {
        caption: "盘点",
        icon: "stocktaking",
        opens: "/pagesOther/roomCheck/lists",
        root: "otpurchase_form&otsale_form",
        add: "/pagesOther/roomCheck/roomCheck",
        addRoot: "otpurchase_add&otsale_add",
      },
      {
        caption: "组装拆卸",
        icon: "assembly",
        opens: "/pagesOther/packdis/lists",
        root: "packdis_form",
        add: "/pagesOther/packdis/packdis",
        addRoot: "packdis_add",
      },
      {
        caption: "其他入库",
        icon: "stockIn",
        opens: "/pagesRoom/otPurchase/lists",
        root: "otpurchase_form",
        add: "/pagesRoom/otPurchase/otPurchase",
        addRoot: "otpurchase_add",
      },
      {
        caption: "其他出库",
        icon: "stockOut",
        opens: "/pagesRoom/otSale/lists",
        root: "otsale_form",
        add: "/pagesRoom/otSale/otSale",
        addRoot: "otsale_add",
      },
    ],
  },
  {
    title: "查询",
    area: "stock",
    rows: [
      { caption: "库存查询", icon: "stockQuery", opens: "/pagesRoom/room/lists", rowRoot: "room_add" },
      { caption: "库存预警", icon: "stockWarning", opens: "/pagesRoom/roomWarning/lists", rowRoot: "room_add" },
      { caption: "批次查询", icon: "batch", opens: "/pagesRoom/batch/lists", rowRoot: "room_add" },
      { caption: "保质期查询", icon: "expiry", opens: "/pagesRoom/roomExpire/lists", rowRoot: "room_add" },
      { caption: "串码跟踪", icon: "serial", opens: "/pagesRoom/serial/track", rowRoot: "data_form" },
    ],
  },
];

/** `isDz`: arrears are read as statements of account. */
export const financeMenu = ({ isDz, hasLog }: { isDz: boolean; hasLog: boolean }): MenuSection[] => [
  {
    title: "往来账",
    area: "money",
    rows: [
      {
        caption: isDz ? "客户对账" : "应收欠款",
        icon: "arrears",
        opens: "/pagesFinance/receivableArrears/lists",
        rowRoot: "gather_form",
      },
      {
        caption: "收款",
        icon: "receive",
        opens: "/pagesFinance/gather/lists",
        root: "gather_form",
        add: "/pagesFinance/gather/gather",
        addRoot: "gather_add",
      },
      {
        caption: isDz ? "供应商对账" : "应付欠款",
        icon: "arrears",
        opens: "/pagesFinance/payArrears/lists",
        rowRoot: "payment_form",
      },
      {
        caption: "付款",
        icon: "pay",
        opens: "/pagesFinance/payment/lists",
        root: "payment_form",
        add: "/pagesFinance/payment/payment",
        addRoot: "payment_add",
      },
      {
        caption: "核销",
        icon: "writeoff",
        opens: "/pagesFinance/writeoff/lists",
        root: "writeoff_form",
        add: "/pagesFinance/writeoff/writeoff",
        addRoot: "writeoff_add",
      },
      {
        caption: "资金流水",
        icon: "moneyFlow",
        hidden: !hasLog,
        opens: "/pagesFinance/log/lists",
        rowRoot: "eft_form",
      },
    ],
  },
  {
    title: "日常收支",
    area: "money",
    rows: [
      {
        caption: "其他收入",
        icon: "income",
        opens: "/pagesOther/otGather/lists",
        root: "otgather_form",
        add: "/pagesOther/otGather/otGather",
        addRoot: "otgather_add",
      },
      {
        caption: "其他支出",
        icon: "expense",
        opens: "/pagesOther/otPayment/lists",
        root: "otpayment_form",
        add: "/pagesOther/otPayment/otPayment",
        addRoot: "otpayment_add",
      },
    ],
  },
];

const ranking = (pageType: "yg" | "ywy") => () =>
  void jump("nt", "/pagesAnalysis/commission/countFormList", { pageType });

export const analysisMenu = ({ hasSalesmen }: { hasSalesmen: boolean }): MenuSection[] => [
  {
    title: "利润统计",
    rows: [
      { caption: "销售明细", icon: "details", opens: "/pagesSale/sale/infoLists", rowRoot: "data_form&sale_form" },
      {
        caption: "销售利润（按商品）",
        icon: "goods",
        opens: "/pagesAnalysis/profit/goodsLists",
        rowRoot: "data_form",
      },
      { caption: "销售利润（按单据）", icon: "sale", opens: "/pagesAnalysis/profit/billLists", rowRoot: "data_form" },
      {
        caption: "销售利润（按客户）",
        icon: "customer",
        opens: "/pagesAnalysis/profit/cusLists",
        rowRoot: "data_form",
      },
      { caption: "销售预定明细", icon: "order", opens: "/pagesOther/sor/infoLists", rowRoot: "data_form&sor_form" },
      { caption: "商品热销榜", icon: "rank", opens: "/pagesAnalysis/rank/goodsLists", rowRoot: "data_form" },
    ],
  },
  {
    title: "进货统计",
    area: "buy",
    rows: [
      {
        caption: "进货明细",
        icon: "details",
        opens: "/pagesRoom/purchase/infoLists",
        rowRoot: "data_form&purchase_form",
      },
      {
        caption: "进货统计（按商品）",
        icon: "goods",
        opens: "/pagesAnalysis/purchaseAnalyse/goodsLists",
        rowRoot: "data_form",
      },
      {
        caption: "进货统计（按单据）",
        icon: "buy",
        opens: "/pagesAnalysis/purchaseAnalyse/billLists",
        rowRoot: "data_form",
      },
      { caption: "进货预定明细", icon: "order", opens: "/pagesOther/bor/infoLists", rowRoot: "data_form&bor_form" },
    ],
  },
  {
    title: "业绩统计",
    area: "money",
    rows: [
      { caption: "员工业绩排行榜", icon: "staffRank", opens: ranking("yg"), rowRoot: "data_form" },
      {
        caption: "业务员业绩排行榜",
        icon: "staffRank",
        hidden: !hasSalesmen,
        opens: ranking("ywy"),
        rowRoot: "data_form",
      },
    ],
  },
];

const withoutIcon = (row: MenuRow): MenuRow => ({ ...row, icon: undefined });

export const myMenu: MenuSection[] = [
  {
    rows: [
      withoutIcon(warehouses),
      withoutIcon(accounts),
      ...dictionaries,
      {
        caption: "店铺管理",
        note: "参数 | 员工 | 权限 | 业务",
        opens: "/pagesBase/store/store",
        rowRoot: "senior_form",
      },
    ],
  },
];

export const baseMenu: MenuSection[] = [{ title: "辅助资料", rows: dictionaries }];
