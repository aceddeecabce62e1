import type { StockedGoods } from "@/components/stock-list/StockGoods.vue";
import type { Named } from "@/trait";

export interface ItemStock {
  /** Key of the item. */
  full: string;
  nameArr: string[];
  stock: string;
  stock1: string;
  stockBuy: string;
}

export interface WarehouseStock {
  id: number;
  name: string;
  stock: string;
  stock1: string;
  stockBuy: string;
  stockMoney: string;
  attrList: ItemStock[];
}

/** One goods with where it lies, counted in one of its units. */
export interface StockDetail {
  goodsInfo: StockedGoods & {
    id: number;
    attr_nums: number;
    attr_string: string;
    open_multi_unit: number;
    multi_unit_info: Named[] | null;
    unitinfo: Named | null;
  };
  totalInfo: { stock: string; stock1: string; stockMoney: string };
  wareInfo: Named | null;
  wareList: WarehouseStock[];
  attributeHeader: Named[];
  attrTotalList: ItemStock[];
  isEnableNums1: number;
}
