import { billKinds, type BillKind } from "../contract/bills";
import type { Address, pages } from "../app/config/pages";
import type { trader } from "./bills";

type Trade = ReturnType<typeof trader>;

/** A screen on which a person enters something. */
export interface TriedForm {
  query?: string | ((trade: Trade) => string);
  /** What other screens have handed over when it opens. */
  given?: (trade: Trade) => Record<string, unknown>;
  /** The form that has opened it. */
  above?: Address;
  /** Which fields are typed into; all, unless told otherwise. */
  fields?: string;
  /** What is tapped besides: a switch or a tick, unless told otherwise. */
  taps?: string;
  /** Where it is saved; the others hand back to a form. */
  post?: string;
  /** It stays open after a save. */
  stays?: true;
  /** Loaded anew, it asks what became of its save, tells it, and starts empty. */
  asks?: true;
}

const named = (id: number, name: string) => ({ id, name });
function picks({ customer, supplier, account, warehouse, add }: Trade) {
  return {
    customerChooseRet: named(customer, "王记"),
    supplierChooseRet: named(supplier, "李记"),
    accountChooseRet: named(account, "现金"),
    warehouseChooseRet: named(warehouse, "前仓"),
    towarehouseChooseRet: named(add("warehouse"), "后仓"),
  };
}
function lineOf({ goods, unit, warehouse }: Trade) {
  const line = { uuid: "one", goods: goods({ name: "花茶" }), attr: -1, attrId: -1, name: "花茶", subName: "" };
  const price = { price: 5, discount: 100, discountprice: 5, nums: 2, total: 10 };
  return { ...line, ...price, unit, unitName: "包", warehouse, warehouseDis: "前仓", serial: "", batch: "" };
}
const saveOf = (kind: BillKind) => ({ post: `${billKinds[kind].serverModule}/save` });
/** Its number and remark can be anything, its amounts cannot. */
const bill = (kind: BillKind): TriedForm => ({
  ...saveOf(kind),
  given: (trade) => ({ ...picks(trade), goodsChooseRet: [lineOf(trade)] }),
  fields: "textarea",
  taps: "",
});
const money = (kind: BillKind): TriedForm => ({ ...saveOf(kind), given: picks });
const otherMoney = (kind: "otGather" | "otPayment", type: 1 | 2): TriedForm => ({
  ...saveOf(kind),
  given: (trade) => ({ ...picks(trade), gpTypeChooseRet: named(trade.add("gp_type", { type }), "杂项") }),
});
const record = (module: string, query = ""): TriedForm => ({ post: `${module}/save`, query });

/** A screen of the goods editor, which lies below it. */
const goodsPart = (query = ""): TriedForm => ({ above: "/pagesMain/goods/goods", query });

/** Nothing is entered there that a tap does not store or send at once. */
type Formless =
  | `/pages/${string}`
  | `/pagesBase/${"store" | "video" | "print" | "goods"}/${string}`
  | `/pagesCfg/${"webview" | "common"}/${string}`
  | `/pagesOther/${"share" | "dzTmp" | "ht"}/${string}`
  | `/pagesOther/roomCheck/${"edit" | "quick" | "snChoose"}` // played by the tests of the stocktaking
  | "/pagesOther/pda/pda"
  | "/pagesAdvanced/sys/reInit"
  | "/pagesBase/login/confirmPc"
  | "/pagesBase/user/passwd"; // all secrets
type List = {
  [Page in Address]: (typeof pages)[Page] extends { refresh: true } | { open: true } ? Page : never;
}[Address];

/** All of them: a new screen that is no list has to be named here. */
export const forms = {
  "/pagesSale/account/account": record("account"),
  "/pagesSale/customer/customer": record("customer"),
  "/pagesSale/warehouse/warehouse": record("warehouse"),
  "/pagesRoom/supplier/supplier": record("supplier"),
  "/pagesBase/salesman/salesman": record("salesman"),
  "/pagesBase/merchant/merchant": record("merchant"),
  "/pagesBase/unit/unit": record("unit"),
  "/pagesBase/brand/brand": record("brand"),
  "/pagesBase/attribute/attribute": record("attribute"),
  "/pagesBase/attr/attr": record("attr", "pid=1"),
  "/pagesBase/goodsClass/goodsClass": record("goods_class"),
  "/pagesBase/customerClass/customerClass": record("customer_class"),
  "/pagesBase/supplierClass/supplierClass": record("supplier_class"),
  "/pagesBase/gpType/gpType": record("gp_type", "type=g"),
  "/pagesOther/costtype/costtype": record("costtype", "type=1"),
  "/pagesAdvanced/numberRule/numberRule": record("number_rule", "id=1"),
  "/pagesBase/user/user": record("user", "id=2"),
  "/pagesMain/goods/goods": record("goods"),
  "/pagesSale/sale/addsave": { query: "id=1", post: "customer/customer_add_save" },

  "/pagesSale/sale/sale": bill("sale"),
  "/pagesSale/reSale/reSale": bill("reSale"),
  "/pagesRoom/purchase/purchase": bill("purchase"),
  "/pagesRoom/rePurchase/rePurchase": bill("rePurchase"),
  "/pagesRoom/otPurchase/otPurchase": bill("otPurchase"),
  "/pagesRoom/otSale/otSale": bill("otSale"),
  "/pagesOther/allocation/allocation": bill("allocation"),
  "/pagesOther/packdis/packdis": { taps: ".fold", fields: "textarea" },
  "/pagesOther/bor/bor": bill("bor"),
  "/pagesOther/sor/sor": bill("sor"),
  "/pagesOther/roomCheck/roomCheck": { given: picks, fields: "textarea", taps: ".fold" },
  "/pagesSale/store/store": money("store"),
  "/pagesFinance/gather/gather": money("gather"),
  "/pagesFinance/gather/gatherQuick": { ...money("gather"), asks: true },
  "/pagesFinance/payment/payment": money("payment"),
  "/pagesFinance/payment/paymentQuick": { ...money("payment"), asks: true },
  "/pagesFinance/writeoff/writeoff": { given: picks, taps: "" },
  "/pagesOther/otGather/otGather": otherMoney("otGather", 1),
  "/pagesOther/otPayment/otPayment": otherMoney("otPayment", 2),

  "/pagesFinance/financeLog/accountCfg": { query: "module=gather" },
  "/pagesFinance/financeLog/billCfg": { query: "module=gather", taps: ".pick-row" },
  "/pagesFinance/arrears/cycleCfg": {},
  "/pagesOther/otherCost/otherCost": {},
  "/pagesSale/sale/dz": {},
  "/pagesOther/ai/ai": { query: "chooseModule=xs" },
  "/pagesMain/goods/lists": {
    query: "pageType=choose&chooseModule=xs",
    fields: "",
    taps: ".goods-row [aria-label=添加]",
  },
  "/pagesMain/goods/cartEdit": {
    query: "chooseModule=xs",
    given: (trade) => ({ cartEditData: lineOf(trade) }),
    fields: "textarea",
    taps: "",
  },
  "/pagesMain/goods/snCfg": {},
  "/pagesMain/goods/snChoose": { fields: "", taps: ".serial-row" },
  "/pagesMain/goods/unitCfg": goodsPart(),
  "/pagesMain/goods/attributeChoose": goodsPart(),
  "/pagesMain/goods/priceCfg": goodsPart("module=sell"),
  "/pagesMain/goods/codeCfg": goodsPart(),
  "/pagesMain/goods/stockCfg": goodsPart(),
  "/pagesMain/goods/stockNumsCfg": goodsPart("wareId=1"),
  "/pagesMain/goods/stockPriceCfg": goodsPart("wareId=1"),
  "/pagesBase/goods/printList": { fields: "" },

  "/pagesCfg/index/cfg": { post: "user/up", taps: ".nav-word" },
  "/pagesCfg/index/cfgModule": { post: "user/up", taps: ".module" },
  "/pagesBase/fields/cfg": { query: "module=otSale", post: "fields_m/setCfg" },
  "/pagesBase/merchant/rise": { post: "merchant/saveRise" },
  "/pagesAdvanced/user/rootSet": { query: "id=2", post: "root/set_root" },
  "/pagesAdvanced/user/authSet": { query: "id=2", post: "auth/set_auth", taps: ".chip.on" },
  "/pagesOther/pda/cfg": {},
  "/pagesAdvanced/sys/sys": { post: "sys_cfg/save", stays: true },
} satisfies Record<Exclude<Address, List | Formless>, TriedForm> & Partial<Record<Address, TriedForm>>;
