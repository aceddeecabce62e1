/*
 * Opens the screens on which a person picks something, such as a customer, a warehouse, goods or a
 * serial number. Most functions go through one helper that marks the list as a chooser and adds
 * their query, which is spread last and so could override the mark. Nothing is returned to the
 * caller about the pick.
 */
import { home, type Address } from "@/config/pages";
import type { QueryValues } from "@/platform/screens";
import { jump } from "./navigation";

/** Each opens a list as a chooser; its pick comes back through storage under the list's own key. */
const choose = (address: Address, query: QueryValues = {}) => jump("nt", address, { pageType: "choose", ...query });

export const toIndex = () => jump("st", home);

export const toUserChoose = () => choose("/pagesBase/user/lists");
export const toSalesmanChoose = () => choose("/pagesBase/salesman/lists");
export const toMerchantChoose = () => choose("/pagesBase/merchant/lists");
export const toAccountChoose = () => choose("/pagesSale/account/lists");
export const toCustomerChoose = () => choose("/pagesSale/customer/lists");
export const toSupplierChoose = () => choose("/pagesRoom/supplier/lists");
export const toGoodsClassChoose = () => choose("/pagesBase/goodsClass/lists");
export const toUnitChoose = () => choose("/pagesBase/unit/lists");
export const toBrandChoose = () => choose("/pagesBase/brand/lists");
export const toGpTypeChoose = (type: "g" | "p") => choose("/pagesBase/gpType/lists", { type });

type Id = string | number;

/** `id` is a goods id: the list then shows its stock in each warehouse. */
export const toWarehouseChoose = (id: Id = "", isDb: Id = "", isOut: Id = "") =>
  choose("/pagesSale/warehouse/lists", { id, isDb, isOut });
/**
 * Opens the same list as the function above, but passes a backName of its own and no isOut.
 */
export const toToWarehouseChoose = (id: Id = "", isDb: Id = "") =>
  choose("/pagesSale/warehouse/lists", { backName: "towarehouseChooseRet", id, isDb });

/**
 * Only chooseModule has to be given; the rest is filled in before the jump.
 */
interface GoodsChooseQuery {
  chooseModule: string;
  person?: Id;
  warehouse?: Id;
  warehouseDis?: string;
  keyword?: string;
  needChooseWare?: Id;
  saleType?: string;
  /** Of a return made from a sale. */
  saleId?: Id;
}
/**
 * Absent fields get their defaults, so the lists receive the same keys whoever opens them. With
 * chooseModule alone, needChooseWare is 1 and five other fields are empty texts. Only saleId is
 * left out when it is empty or 0, because spreading such a value adds no key.
 */
const goodsQuery = ({
  chooseModule,
  person = "",
  warehouse = "",
  warehouseDis = "",
  keyword = "",
  needChooseWare = 1,
  saleType = "",
  saleId = "",
}: GoodsChooseQuery) => ({
  chooseModule,
  person,
  warehouse,
  warehouseDis,
  keyword,
  needChooseWare,
  saleType,
  ...(saleId && { saleId }),
});

export const toGoodsChoose = (query: GoodsChooseQuery) => choose("/pagesMain/goods/lists", goodsQuery(query));
/**
 * Takes the same goods query as the plain list, so a field added there reaches this screen as
 * well.
 */
export const toAiChoose = (query: GoodsChooseQuery, new_token = "") =>
  choose("/pagesOther/ai/ai", { ...goodsQuery(query), new_token });
export const toAiChange = (query: GoodsChooseQuery, new_token = "", keywords = "", unit: Id = "") =>
  choose("/pagesOther/ai/change", { ...goodsQuery(query), new_token, keywords, unit });

/** `line` is the one that the numbers are for. */
export const toSnCfg = (line: string) => jump("nt", "/pagesMain/goods/snCfg", { line });

/**
 * Names one stock position; the serial, batch and product time choosers all need its three parts.
 */
interface StockQuery {
  warehouse: Id;
  goods: Id;
  attr: Id;
}
interface SerialQuery {
  batch?: string;
  type?: Id;
  serial?: string;
  saleId?: Id;
  line: string;
}
/**
 * An empty serial is still passed on, and only undefined leaves the key out. An empty or zero
 * saleId is dropped; any other travels as sale_id. Unlike the lists above, this screen gets no
 * pageType.
 */
export const toSnChoose = (
  { warehouse, goods, attr }: StockQuery,
  { batch = "", type = 0, serial, saleId = "", line }: SerialQuery,
) =>
  jump("nt", "/pagesMain/goods/snChoose", {
    warehouse,
    goods,
    attr,
    batch,
    type,
    ...(serial === undefined ? {} : { serial }),
    ...(saleId && { sale_id: saleId }),
    line,
  });
export const toBatchChoose = ({ warehouse, goods, attr }: StockQuery, module = "") =>
  jump("nt", "/pagesMain/goods/batchChoose", { warehouse, goods, attr, module });
/**
 * The batch is required here, so it has to be known before a product time can be chosen; module
 * falls back to an empty text.
 */
export const toProductTimeChoose = ({ warehouse, goods, attr }: StockQuery, batch: string, module = "") =>
  jump("nt", "/pagesMain/goods/productTimeChoose", { warehouse, goods, attr, batch, module });
