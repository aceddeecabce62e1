/*
 * Describes the navigation menus as plain data: sections of rows, each with a caption, the address
 * it opens, perhaps an editor for a new record, and the rights that gate both. Switches of the
 * company come in as arguments and change captions or hide rows, while rights are only named here
 * and are judged later, when seenMenu reads the rows. Most rows come from one helper that derives
 * addresses and rights from a folder and a kind; rows that break its pattern are written out.
 * Menus that depend on no switch are constants and share their row objects.
 */
import { deedOf } from "@contract/bills";
import type { BillPrefix, RecordPrefix } from "@contract/rights";
import type { IconName } from "@/components/app-icon/icons";
import type { MenuRow, MenuSection } from "@/components/menu/menu";
import type { Address } from "@/config/pages";
import { jump } from "@/trait";

/**
 * Works through the union of addresses one by one: "/pagesSale/account/lists" gives
 * "/pagesSale/account", and an address with another ending gives never and drops out. A folder
 * without a lists page therefore does not compile in listRow.
 */
type FolderOf<Page> = Page extends `${infer Folder}/lists` ? Folder : never;

/** A list that its kind's rights open, and beside it the editor of the same folder. */
function listRow(
  caption: string,
  kind: BillPrefix | RecordPrefix,
  folder: FolderOf<Address>,
  icon?: IconName,
): MenuRow {
  // The editor bears the name of its folder: "/pagesSale/warehouse" gives "/warehouse", and so
  // "/pagesSale/warehouse/warehouse". The cast below keeps the compiler from checking that this
  // page exists; menus.test.ts checks it for the sale, room, finance and my menus. A kind such as
  // "basics" gives the rights "basics_form" to open and "basics_add" to add.
  const editor = folder.slice(folder.lastIndexOf("/"));
  return {
    caption,
    icon,
    opens: `${folder}/lists`,
    root: `${kind}_form`,
    add: `${folder}${editor}` as Address,
    addRoot: `${kind}_add`,
  };
}

/**
 * Shared by saleMenu and myMenu, so a change to this object shows in both.
 */
const warehouses = listRow("仓库", "basics", "/pagesSale/warehouse", "warehouse");
/**
 * Written out because one gate covers the whole row: without both rights it is not shown at all,
 * and with them it can be added to as well, having no addRoot of its own. listRow would leave the
 * caption standing for a user without rights.
 */
const accounts: MenuRow = {
  caption: "结算账号",
  icon: "account",
  opens: "/pagesSale/account/lists",
  rowRoot: "basics_form&eft_form",
  add: "/pagesSale/account/account",
};

/**
 * These four share the rights of one kind, so they open or close together. They have no icon, as
 * they stand in lists without icons.
 */
const dictionaries = [
  listRow("商品分类", "auxiliary", "/pagesBase/goodsClass"),
  listRow("属性设置", "auxiliary", "/pagesBase/attribute"),
  listRow("计量单位", "auxiliary", "/pagesBase/unit"),
  listRow("商品品牌", "auxiliary", "/pagesBase/brand"),
];

/** `isLy`: goods go out and come in, they are not sold and bought. */
export const saleMenu = ({ isLy, isCz }: { isLy: boolean; isCz: boolean }): MenuSection[] => [
  {
    title: "销售",
    rows: [
      listRow(deedOf("sor", isLy), "sor", "/pagesOther/sor", "order"),
      listRow(deedOf("sale", isLy), "sale", "/pagesSale/sale", "sale"),
      listRow(deedOf("reSale", isLy), "resale", "/pagesSale/reSale", "saleReturn"),
      listRow("客户列表", "customer", "/pagesSale/customer", "customer"),
      { ...listRow("客户储值", "gather", "/pagesSale/store", "stored"), hidden: !isCz || isLy },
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

/**
 * Bill captions follow isLy through deedOf, while the folders and rights stay the same. 供应商 hangs
 * on basics_add alone, so basics_form does not bring it up. 盘点 asks for the rights of both other
 * stock bills, coming in and going out, as it has no kind of its own here. The rows under 查询 use
 * rowRoot and vanish without their right, which can leave the title alone.
 */
export const roomMenu = ({ isLy }: { isLy: boolean }): MenuSection[] => [
  {
    title: "商品库",
    rows: [listRow("商品列表", "basics", "/pagesMain/goods", "goods")],
  },
  {
    title: "进货",
    area: "buy",
    rows: [
      listRow(deedOf("bor", isLy), "bor", "/pagesOther/bor", "order"),
      listRow(deedOf("purchase", isLy), "purchase", "/pagesRoom/purchase", "buy"),
      listRow(deedOf("rePurchase", isLy), "repurchase", "/pagesRoom/rePurchase", "buyReturn"),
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
      listRow("调拨", "allocation", "/pagesOther/allocation", "transfer"),
      {
        caption: "盘点",
        icon: "stocktaking",
        opens: "/pagesOther/roomCheck/lists",
        root: "otpurchase_form&otsale_form",
        add: "/pagesOther/roomCheck/roomCheck",
        addRoot: "otpurchase_add&otsale_add",
      },
      listRow("组装拆卸", "packdis", "/pagesOther/packdis", "assembly"),
      listRow("其他入库", "otpurchase", "/pagesRoom/otPurchase", "stockIn"),
      listRow("其他出库", "otsale", "/pagesRoom/otSale", "stockOut"),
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
      listRow("收款", "gather", "/pagesFinance/gather", "receive"),
      {
        caption: isDz ? "供应商对账" : "应付欠款",
        icon: "arrears",
        opens: "/pagesFinance/payArrears/lists",
        rowRoot: "payment_form",
      },
      listRow("付款", "payment", "/pagesFinance/payment", "pay"),
      listRow("核销", "writeoff", "/pagesFinance/writeoff", "writeoff"),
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
      listRow("其他收入", "otgather", "/pagesOther/otGather", "income"),
      listRow("其他支出", "otpayment", "/pagesOther/otPayment", "expense"),
    ],
  },
];

/**
 * Returns a function, so that building the menu does not jump yet; the row calls it when opened.
 * Both rankings share one page and differ in pageType alone, which a bare address in opens would
 * not carry.
 */
const ranking = (pageType: "yg" | "ywy") => () =>
  void jump("nt", "/pagesAnalysis/commission/countFormList", { pageType });

/**
 * The rows are gated by rowRoot, so a user without data_form sees three bare titles. The detail
 * lists ask for the right to their bills besides: 销售明细 needs data_form and sale_form. deedOf is
 * called without its second argument, so these captions take no account of isLy.
 */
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
      {
        caption: `${deedOf("sor")}明细`,
        icon: "order",
        opens: "/pagesOther/sor/infoLists",
        rowRoot: "data_form&sor_form",
      },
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
      {
        caption: `${deedOf("bor")}明细`,
        icon: "order",
        opens: "/pagesOther/bor/infoLists",
        rowRoot: "data_form&bor_form",
      },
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

/**
 * Makes a copy; clearing the icon on the row itself would take it from the sale menu too.
 */
const withoutIcon = (row: MenuRow): MenuRow => ({ ...row, icon: undefined });

/**
 * The section has no title, which menus.test.ts sees as "undefined:". Warehouses and accounts lose
 * their icons here to match the dictionaries beside them.
 */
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

/**
 * The page that 辅助资料 in the sale menu leads to shows the same dictionaries as myMenu.
 */
export const baseMenu: MenuSection[] = [{ title: "辅助资料", rows: dictionaries }];
