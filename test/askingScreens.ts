/** A screen, by a link whose {names} stand for something that is stored, and a call that it makes at once. */
export interface AskingScreen {
  /**
   * Becomes the title of the test through $name, so it has to tell entries apart where link and
   * asks do not. 首页，通用 and 首页，精简 open the same link and ask the same call; they differ only in
   * what the phone remembers. 仓库分布，销售 and 仓库分布，进货 carry one title for two pages, and the part
   * after the comma says which is meant. A new entry needs such an addition as soon as its plain
   * title is taken, or a failure in the report would point at two screens.
   */
  name: string;
  /**
   * The name in braces says which kind of stored thing is meant, not which parameter it fills:
   * id={sale} and saleId={sale} both take a sale. What stands without braces is part of the link
   * as it is, such as cycleId=all, module=sale or id=1. One path can serve two lists:
   * /pagesSale/sale/sale?id={sale} edits a stored sale and asks sale/getInfo, while the bare
   * /pagesSale/sale/sale is a new form and asks number/get. Whoever adds or drops an id therefore
   * has to look at asks as well, and at the list in which the entry stands.
   */
  link: string;
  /**
   * Written as module and action, without a leading slash. It cannot be derived from the link: 库存,
   * 库存查询 and 批次查询 all ask room/getTotal, and 便捷收款 asks arrears/getCusInfo where 编辑收款单 asks
   * gather/getInfo. One page can also appear with different calls, depending on the part that is
   * looked at: /pages/index/index stands with index/count in figures and with index/capital in
   * zeros. For a new form it is the call that prepares it, which is number/get for the bills and
   * goods/getGradeInfo for goods.
   */
  asks: string;
  /** What else the phone remembers. */
  remembers?: Record<string, unknown>;
  /** In the company that has the new home page. */
  isNewHome?: true;
}

/** Figures and rows: captions stand there before them. */
export const figures: AskingScreen[] = [
  { name: "首页，通用", link: "/pages/index/index", asks: "index/count" },
  { name: "首页，精简", link: "/pages/index/index", asks: "index/count", remembers: { app_model: 1 } },
  { name: "首页，新版", link: "/pages/index/index", asks: "index/count", isNewHome: true },
  { name: "销售", link: "/pages/nav/sale", asks: "profit_by_goods/count" },
  { name: "库存", link: "/pages/nav/room", asks: "room/getTotal" },
  { name: "财务", link: "/pages/nav/finance", asks: "pay_arrears/count" },
  { name: "分析", link: "/pages/nav/analysis", asks: "profit_by_goods/count" },

  { name: "库存查询", link: "/pagesRoom/room/lists", asks: "room/getTotal" },
  { name: "批次查询", link: "/pagesRoom/batch/lists", asks: "room/getTotal" },
  { name: "库存预警", link: "/pagesRoom/roomWarning/lists", asks: "room_warning/lists" },
  { name: "保质期查询", link: "/pagesRoom/roomExpire/lists", asks: "room_expire/lists" },
  { name: "库存详情", link: "/pagesRoom/room/detail?goodsId={goods}", asks: "room/detail" },
  { name: "库存流水", link: "/pagesRoom/room/flowing?goodsId={goods}", asks: "room/flowing" },
  { name: "串码跟踪详情", link: "/pagesRoom/serial/trackDetail?id={book_serial}", asks: "serial/trackDetail" },

  { name: "其他收入单", link: "/pagesOther/otGather/lists", asks: "ot_gather/count" },
  { name: "其他支出单", link: "/pagesOther/otPayment/lists", asks: "ot_payment/count" },
  { name: "资金流水", link: "/pagesFinance/log/lists", asks: "log_finance/count" },
  { name: "账户明细", link: "/pagesSale/account/infoLists?pid={account}", asks: "account/count" },

  { name: "应收欠款", link: "/pagesFinance/receivableArrears/lists", asks: "receivable_arrears/count" },
  {
    name: "客户欠款详情",
    link: "/pagesFinance/receivableArrears/detail?customerId={customer}",
    asks: "receivable_arrears/detail",
  },
  {
    name: "客户对账单",
    link: "/pagesFinance/receivableArrears/quick?customerId={customer}&cycleId=all",
    asks: "receivable_arrears/detail",
  },
  { name: "应付欠款", link: "/pagesFinance/payArrears/lists", asks: "pay_arrears/count" },
  {
    name: "供应商欠款详情",
    link: "/pagesFinance/payArrears/detail?supplierId={supplier}",
    asks: "pay_arrears/detail",
  },
  {
    name: "供应商对账单",
    link: "/pagesFinance/payArrears/quick?supplierId={supplier}&cycleId=all",
    asks: "pay_arrears/detail",
  },

  { name: "销售利润（按商品）", link: "/pagesAnalysis/profit/goodsLists", asks: "profit_by_goods/count" },
  { name: "销售利润（按单据）", link: "/pagesAnalysis/profit/billLists", asks: "profit_by_bill/count" },
  { name: "销售利润（按客户）", link: "/pagesAnalysis/profit/cusLists", asks: "profit_by_cus/count" },
  { name: "进货统计（按商品）", link: "/pagesAnalysis/purchaseAnalyse/goodsLists", asks: "purchase_by_goods/count" },
  { name: "进货统计（按单据）", link: "/pagesAnalysis/purchaseAnalyse/billLists", asks: "purchase_by_bill/count" },
  { name: "商品热销榜", link: "/pagesAnalysis/rank/goodsLists", asks: "rank/goodsFormList" },
  { name: "员工业绩排行榜", link: "/pagesAnalysis/commission/countFormList", asks: "commission/countFormList" },
  {
    name: "仓库分布，销售",
    link: "/pagesAnalysis/profit/goodsDetail?goodsId={goods}",
    asks: "profit_by_goods/detail",
  },
  {
    name: "仓库分布，进货",
    link: "/pagesAnalysis/purchaseAnalyse/goodsDetail?goodsId={goods}",
    asks: "purchase_by_goods/detail",
  },
];

/** One thing that is stored: nothing of it stands there before all of it. */
export const stored: AskingScreen[] = [
  { name: "编辑销售单", link: "/pagesSale/sale/sale?id={sale}", asks: "sale/getInfo" },
  { name: "编辑销售退货单", link: "/pagesSale/reSale/reSale?id={reSale}", asks: "re_sale/getInfo" },
  { name: "编辑销售预定单", link: "/pagesOther/sor/sor?id={sor}", asks: "sor/getInfo" },
  { name: "编辑进货单", link: "/pagesRoom/purchase/purchase?id={purchase}", asks: "purchase/getInfo" },
  { name: "编辑其他入库单", link: "/pagesRoom/otPurchase/otPurchase?id={otPurchase}", asks: "ot_purchase/getInfo" },
  { name: "编辑调拨单", link: "/pagesOther/allocation/allocation?id={allocation}", asks: "allocation/getInfo" },
  { name: "编辑组装拆卸单", link: "/pagesOther/packdis/packdis?id={packdis}", asks: "packdis/getInfo" },
  { name: "编辑收款单", link: "/pagesFinance/gather/gather?id={gather}", asks: "gather/getInfo" },
  { name: "便捷收款", link: "/pagesFinance/gather/gatherQuick?saleId={sale}", asks: "arrears/getCusInfo" },
  { name: "编辑付款单", link: "/pagesFinance/payment/payment?id={payment}", asks: "payment/getInfo" },
  { name: "编辑其他收入单", link: "/pagesOther/otGather/otGather?id={otGather}", asks: "ot_gather/getInfo" },
  { name: "编辑储值单", link: "/pagesSale/store/store?id={store}", asks: "store/getInfo" },

  { name: "编辑商品", link: "/pagesMain/goods/goods?id={goods}", asks: "goods/getInfo" },
  { name: "编辑客户", link: "/pagesSale/customer/customer?id={customer}", asks: "customer/getInfo" },
  { name: "编辑职员", link: "/pagesBase/user/user?id={user}", asks: "user/getInfo" },

  { name: "系统参数", link: "/pagesAdvanced/sys/sys", asks: "sys_cfg/all" },
  { name: "数据授权", link: "/pagesAdvanced/user/authSet?id={user}", asks: "auth/get_auth" },
  { name: "权限设置", link: "/pagesAdvanced/user/rootSet?id={user}", asks: "root/get_root" },
  { name: "规则配置", link: "/pagesAdvanced/numberRule/numberRule?id={number_rule}", asks: "number_rule/getInfo" },
  { name: "字段配置", link: "/pagesBase/fields/cfg?module=sale", asks: "fields_m/getCfg" },
  { name: "设置抬头", link: "/pagesBase/merchant/rise", asks: "merchant/getRiseInfo" },
  { name: "销售打印设置", link: "/pagesBase/print/saleSet", asks: "prints/getSet" },
  { name: "销售退货打印设置", link: "/pagesBase/print/reSaleSet", asks: "prints_re_sale/getSet" },
  { name: "进货打印设置", link: "/pagesBase/print/purchaseSet", asks: "prints_purchase/getSet" },

  { name: "各行业视频教程", link: "/pagesBase/video/lists", asks: "index/getVideoFull" },
  { name: "视频", link: "/pagesBase/video/video?id=1", asks: "index/getVideo" },
  { name: "隐私政策", link: "/pagesBase/appArticle/appArticle?title=隐私政策&name=policy", asks: "app/getArticle" },
];

/** Forms for something new, which can be filled in at once. */
export const blank: AskingScreen[] = [
  { name: "新增销售单", link: "/pagesSale/sale/sale", asks: "number/get" },
  { name: "新增销售退货单", link: "/pagesSale/reSale/reSale", asks: "number/get" },
  { name: "新增销售预定单", link: "/pagesOther/sor/sor", asks: "number/get" },
  { name: "新增进货单", link: "/pagesRoom/purchase/purchase", asks: "number/get" },
  { name: "新增其他入库单", link: "/pagesRoom/otPurchase/otPurchase", asks: "number/get" },
  { name: "新增调拨单", link: "/pagesOther/allocation/allocation", asks: "number/get" },
  { name: "新增组装拆卸单", link: "/pagesOther/packdis/packdis", asks: "number/get" },
  { name: "新增商品", link: "/pagesMain/goods/goods", asks: "goods/getGradeInfo" },
];

/** Somebody who has closed the eye, or may not see what goods cost, reads zeros. */
export const zeros: (AskingScreen & { reads: string })[] = [
  {
    name: "首页，今日概况",
    link: "/pages/index/index",
    asks: "index/capital",
    remembers: { cfg_countOpen: "false" },
    reads: "销售额 0.00元",
  },
  {
    name: "分析，本月毛利",
    link: "/pages/nav/analysis",
    asks: "profit_by_goods/count",
    remembers: { userType: 0, rootList: [{ name: "data_form" }, { name: "purchase_price" }] },
    reads: "本月毛利 ￥0.00",
  },
];
