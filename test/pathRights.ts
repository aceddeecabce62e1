/*
 * Sets down which right each path asks for, as plain data. Small functions build the rows that
 * many modules share, and the table spreads them in and adds the paths a module has for itself. In
 * an object a later key replaces an earlier one, and the table relies on that: store takes its
 * bill rows with the prefix gather, then writes store_auditing over gather_auditing for its
 * auditing path. An exception therefore has to stand below the spread that it changes; above it,
 * the general row would win without any complaint from the spread.
 */
import type { BillPrefix, RecordPrefix, Rights } from "../contract/rights";
import type { Demand } from "../server/calls/call";

/**
 * A key is a path without a leading slash, with fields behind it where they decide the right:
 * arrears/exportFlowEnt asks for gather_form with module=1 and for payment_form with module=2, so
 * it has two rows. Keys are ordinary strings, and a misspelt path compiles; the value has to fit
 * Demand. Besides the names of rights, values can be words such as login, open, quiet or owner,
 * and several rights can be joined with a slash or a plus.
 */
type Rows = Record<string, Demand>;

/**
 * Reading a record takes a login only; the three rights guard the changes. save has two rows,
 * because an empty id makes a new record and needs add, while the row without fields stands for a
 * change and needs edit. The rights are separate arguments since some modules do not draw them
 * from one prefix: salesman asks senior_add for a new record but senior_form for changing and
 * deleting, and merchant passes a pair of rights for add.
 */
const record = (module: string, add: Rights, edit: Rights, del: Rights): Rows => ({
  [`${module}/lists`]: "login",
  [`${module}/getInfo`]: "login",
  [`${module}/save?id=`]: add,
  [`${module}/save`]: edit,
  [`${module}/del`]: del,
});
/**
 * The usual case, where one prefix gives all three rights: account with basics gets basics_add,
 * basics_edit and basics_del. Module and prefix are two arguments because they often differ;
 * brand, unit and supplier_class all use auxiliary. The prefix has to be a RecordPrefix so that
 * the names put together here are accepted as Rights.
 */
const recordOf = (module: string, prefix: RecordPrefix) =>
  record(module, `${prefix}_add`, `${prefix}_edit`, `${prefix}_del`);

/**
 * Extra rows for modules whose records can be stopped or made the default. Both changes take the
 * edit right, which is passed whole and has to match the prefix given to recordOf: customer goes
 * with customer_edit, but account, supplier and warehouse go with basics_edit. Asking for the
 * state takes a login only. None of these keys occurs in record, so the order of the two spreads
 * does not matter.
 */
const stopped = (module: string, edit: Rights): Rows => ({
  [`${module}/changeDef`]: edit,
  [`${module}/changeStop`]: edit,
  [`${module}/state`]: "login",
});

/**
 * Unlike records, bills need a right even for reading: the list takes form, while a single bill
 * and its PDF also open with add. save has three rows, told apart by method: direct with an empty
 * id needs add, btn needs edit, and exa needs edit together with auditing, because it names the
 * right of both steps. For sale that gives sale_edit + sale_auditing. The prefix can be spelt
 * unlike the module, as in re_sale with resale or ot_gather with otgather, so it cannot be derived
 * from the path.
 */
const bill = (module: string, prefix: BillPrefix): Rows => ({
  [`${module}/lists`]: `${prefix}_form`,
  [`${module}/getInfo`]: `${prefix}_form / ${prefix}_add`,
  [`${module}/getPdf`]: `${prefix}_form / ${prefix}_add`,
  [`${module}/save?id=&method=direct`]: `${prefix}_add`,
  [`${module}/save?method=btn`]: `${prefix}_edit`,
  [`${module}/save?method=exa`]: `${prefix}_edit + ${prefix}_auditing`,
  [`${module}/auditing`]: `${prefix}_auditing`,
  [`${module}/del`]: `${prefix}_del`,
});

/**
 * Rows shared by the three modules prints, prints_purchase and prints_re_sale. Only getData
 * depends on the prefix: for prints_re_sale it becomes resale_form / resale_add, the same pair
 * that bill gives to getInfo and getPdf of re_sale. Reading, changing and resetting the settings
 * takes a login, whatever the prefix is. A right changed for reading a bill therefore has to be
 * changed here too if both are to stay alike.
 */
const receipt = (module: string, prefix: BillPrefix): Rows => ({
  [`${module}/getSet`]: "login",
  [`${module}/getData`]: `${prefix}_form / ${prefix}_add`,
  [`${module}/upSet`]: "login",
  [`${module}/resetSet`]: "login",
});

/**
 * Every path of the server with the right it needs, by module in the order of the alphabet. Fields that change the
 * right stand behind a "?"; a row without them is asked for a record that does not exist.
 */
export const pathRights: Rows = {
  ...recordOf("account", "basics"),
  ...stopped("account", "basics_edit"),
  "account/infoLists": "eft_form",
  "account/count": "eft_form",

  ...bill("allocation", "allocation"),

  "app/checkUpdate": "open",
  "app/getArticle": "open",
  "app/getRoot": "login",
  "app/isStored": "login",
  "app/recordLog": "login",
  "app/unSub": "login",

  "arrears/getCusInfo": "gather_add",
  "arrears/getSupInfo": "payment_add",
  "arrears/exportFlowEnt?module=1": "gather_form",
  "arrears/exportFlowEnt?module=2": "payment_form",
  "arrears/exportFlowEntNew?module=1": "gather_form",

  ...recordOf("attr", "auxiliary"),

  ...recordOf("attribute", "auxiliary"),
  "attribute/treeLists": "login",
  "attribute/sort": "auxiliary_edit",

  "auth/get_auth": "senior_form + senior_add",
  "auth/set_auth": "senior_form + senior_add",

  "balance/lists": "customer_form",

  "batch/lists": "login",
  "batch/getStatus": "login",

  ...bill("bor", "bor"),
  "bor/infoLists": "bor_form + data_form",
  "bor/changeLog": "bor_form",
  "bor/getDataStatus": "login",
  "bor/stop": "bor_edit",

  ...recordOf("brand", "auxiliary"),

  ...record("costtype", "otpayment_add", "otpayment_edit", "otpayment_del"),
  "costtype/getTypeAccount": "login",

  ...recordOf("customer", "customer"),
  ...stopped("customer", "customer_edit"),
  "customer/setIntegral": "customer_edit",
  "customer/flowing": "customer_form",
  "customer/customer_add_list": "login",
  "customer/customer_add_save": "customer_add",
  "customer/customer_add_del": "customer_del",

  ...recordOf("customer_class", "auxiliary"),
  "customer_class/getCrumb": "login",

  "customer_grade/all": "login",

  "fields_m/getCfg": "login",
  "fields_m/setCfg": "senior_form",
  "fields_m/reset": "senior_form",

  "finance_log/lists?module=gather": "gather_add / gather_edit",
  "finance_log/lists?module=payment": "payment_add / payment_edit",
  "finance_log/lists?module=hx_ygs": "writeoff_add / writeoff_edit",

  ...bill("gather", "gather"),

  ...recordOf("goods", "basics"),
  "goods/getReference": "login",
  "goods/getLinePrices": "login",
  "goods/getAllReference": "login",
  "goods/getByCode": "login",
  "goods/pdLists": "room_add",
  "goods/pdByCode": "room_add",
  "goods/pdQuickLists": "room_add",
  "goods/getTheStock": "login",
  "goods/getTheStockSig": "login",
  "goods/getMultiInfo": "login",
  "goods/changeState": "basics_edit",
  "goods/stopZero": "basics_edit",
  "goods/ai": "login",
  "goods/aiNew": "basics_add",
  "goods/editPrice": "basics_edit / basics_add",
  "goods/batchNumber": "basics_edit",
  "goods/batchCode": "basics_edit",
  "goods/createCode": "login",
  "goods/codeSearch": "login",
  "goods/getGradeInfo": "login",
  "goods/tplLists": "login",
  "goods/getPrintInfo": "login",
  "goods/downPdf": "login",

  ...recordOf("goods_class", "auxiliary"),
  "goods_class/getCrumb": "login",
  "goods_class/allTopEst": "login",
  "goods_class/getChild": "login",

  "goods_package/getCom": "login",

  "gp_type/lists": "login",
  "gp_type/getInfo": "login",
  "gp_type/state": "login",
  "gp_type/save?id=&type=1": "otgather_",
  "gp_type/save?id=&type=2": "otpayment_",
  "gp_type/del": "otgather_",

  "len_w/getStatus": "login",

  "index/capital": "quiet",
  "index/chartInOutNew": "quiet",
  "index/count": "quiet",
  "index/getVideo": "open",
  "index/getVideoFull": "login",

  "log_finance/lists": "eft_form",
  "log_finance/count": "eft_form",

  "login/does": "open",
  "login/keep": "login",
  "login/scan": "login",
  "login/pcCode": "open",
  "login/pcState": "open",

  "logout/does": "login",

  ...record("merchant", "basics_add / senior_add", "basics_edit", "basics_del"),
  "merchant/getRiseInfo": "login",
  "merchant/saveRise": "login",

  "log/lists": "senior_form",

  "number_rule/lists": "senior_form",
  "number_rule/getInfo": "senior_form",
  "number_rule/save": "senior_form",
  "number/get": "login",

  ...bill("ot_gather", "otgather"),
  "ot_gather/count": "otgather_form",
  "ot_gather/chart": "otgather_form",

  ...bill("ot_payment", "otpayment"),
  "ot_payment/count": "otpayment_form",
  "ot_payment/chart": "otpayment_form",

  ...bill("ot_purchase", "otpurchase"),

  ...bill("ot_sale", "otsale"),

  ...bill("packdis", "packdis"),
  "packdis/pullCost": "packdis_add / packdis_edit",

  "pay_arrears/lists": "payment_form",
  "pay_arrears/count": "quiet",
  "pay_arrears/detail": "payment_form",
  "pay_arrears/flow": "payment_form",
  "pay_arrears/flowNew": "payment_form",
  "pay_arrears/detailNoAuth": "open",
  "pay_arrears/flowNoAuth": "open",

  ...bill("payment", "payment"),

  ...receipt("prints", "sale"),
  "prints/updateMerchant": "login",
  "prints/updatePf": "login",
  "prints/updateHx": "login",
  "prints_new/getTplList": "login",
  "prints_new/setRemoteTpl": "login",
  ...receipt("prints_purchase", "purchase"),
  ...receipt("prints_re_sale", "resale"),
  "prints_new/isCanDown": "login",
  "prints_new/downPdf?type=sale": "sale_form / sale_add",
  "prints_new/downPdf?type=dz": "sale_form",
  "prints_new/downPdf?type=dzNew": "gather_form",

  "product_time/lists": "login",

  "profit_by_goods/lists": "data_form",
  "profit_by_goods/count": "quiet",
  "profit_by_goods/detail": "data_form",
  "profit_by_bill/lists": "data_form",
  "profit_by_bill/count": "data_form",
  "profit_by_bill/detail": "data_form",
  "profit_by_cus/lists": "data_form",
  "profit_by_cus/count": "data_form",
  "purchase_by_goods/lists": "data_form",
  "purchase_by_goods/count": "data_form",
  "purchase_by_goods/detail": "data_form",
  "purchase_by_bill/lists": "data_form",
  "purchase_by_bill/count": "data_form",
  "purchase_by_bill/detail": "data_form",
  "rank/goodsFormList": "data_form",
  "commission/countFormList": "data_form",

  ...bill("purchase", "purchase"),
  "purchase/shareDetail": "open",
  "purchase/infoLists": "purchase_form + data_form",
  "purchase/getDataStatus": "login",
  "purchase/getInfoByBor": "purchase_add",
  "purchase/getInfoByPurchase": "purchase_add",
  "purchase/toSale": "sale_add",

  ...bill("re_purchase", "repurchase"),
  "re_purchase/shareDetail": "open",
  "re_purchase/getInfoByPurchase": "repurchase_add",

  ...bill("re_sale", "resale"),
  "re_sale/shareDetail": "open",
  "re_sale/getInfoBySale": "resale_add",

  "receivable_arrears/lists": "gather_form",
  "receivable_arrears/count": "quiet",
  "receivable_arrears/detail": "gather_form",
  "receivable_arrears/flow": "gather_form",
  "receivable_arrears/flowNew": "gather_form",
  "receivable_arrears/detailNoAuth": "open",
  "receivable_arrears/flowNoAuth": "open",

  "room/lists": "room_add",
  "room/getTotal": "quiet",
  "room/detail": "room_add",
  "room/flowing": "room_add",
  "room/getNumsInfo": "room_add",
  "room/getPdQInfo": "room_add",
  "room_check/lists": "room_add",
  "room_check/getPdf": "room_add",
  "room_check/getInfo": "room_add",
  "room_check/save": "room_add",
  "room_check/del": "room_add",
  "room_expire/lists": "room_add",
  "room_warning/lists": "room_add",

  "root/get_root": "senior_form + senior_add",
  "root/set_root": "senior_form + senior_add",

  ...bill("sale", "sale"),
  "sale/shareDetail": "open",
  "sale/infoLists": "sale_form + data_form",
  "sale/getDataStatus": "login",
  "sale/isMainFieldOpen": "login",
  "sale/getInfoBySor": "sale_add",
  "sale/getInfoBySale": "sale_add",
  "sale/toPurchase": "purchase_add",

  ...record("salesman", "senior_add", "senior_form", "senior_form"),
  "salesman/state": "login",

  "serial/lists": "login",
  "serial/lists?getType=lists": "data_form",
  "serial/getInfo": "login",
  "serial/trackDetail": "data_form",
  "serial/pdLists": "room_add",

  "share/getToken": "open",

  "socket_io/getPrintsRemoteStr": "login",
  "socket_io/printsRemote": "open",

  ...bill("sor", "sor"),
  "sor/infoLists": "sor_form + data_form",
  "sor/changeLog": "sor_form",
  "sor/getDataStatus": "login",
  "sor/stop": "sor_edit",

  ...bill("store", "gather"),
  "store/auditing": "store_auditing",
  "store/save?method=exa": "store_edit + store_auditing",

  ...recordOf("supplier", "basics"),
  ...stopped("supplier", "basics_edit"),

  ...recordOf("supplier_class", "auxiliary"),
  "supplier_class/getCrumb": "login",

  "sys_cfg/get": "login",
  "sys_cfg/all": "senior_form",
  "sys_cfg/save": "senior_form",
  "sys_cfg/rplTpl": "senior_form",
  "sys_cfg/reInit": "owner",

  ...recordOf("unit", "auxiliary"),

  "uploads/image": "login",

  "user/lists": "login",
  "user/lists?isRoot=1": "senior_form",
  "user/getInfo": "senior_form",
  "user/save?id=": "senior_add",
  "user/save": "senior_form",
  "user/del": "senior_form",
  "user/setPasswd": "login",
  "user/up": "login",

  ...recordOf("warehouse", "basics"),
  ...stopped("warehouse", "basics_edit"),
  "warehouse/all": "login",

  ...bill("writeoff", "writeoff"),
};
