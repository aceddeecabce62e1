/*
 * Turns the contract's list of settings into form sections and adds what the contract does not
 * hold: help texts, choices and the conditions for drawing a field. The tables are keyed by
 * setting name and may leave names out, so most settings need no entry here. A stored choice is
 * turned back into words by the same lists that fill the sheets.
 */
import { settingSections, type SettingName } from "@contract/settings";
import type { Field } from "@/components/form-field/field";
import { isCanDecimalNew, type Named } from "@/trait";

/** What the company has at all; a switch for what it lacks is not drawn, and keeps its value. */
interface Features {
  hasTax: boolean;
  hasGifts: boolean;
  hasSecondStock: boolean;
}

type Shown = Partial<Record<SettingName, (features: Features) => boolean>>;
const ofTax = ({ hasTax }: Features) => hasTax;
/**
 * A setting that is not named here is drawn for every company, since sectionsFor falls back to
 * true.
 */
const shown: Shown = {
  enable_nums1: ({ hasSecondStock }) => hasSecondStock,
  isCanZp: ({ hasGifts }) => hasGifts,
  tax_open: ofTax,
  tax_price_open: ofTax,
  tax_rate: ofTax,
  purchase_tax_open: ofTax,
  purchase_tax_price_open: ofTax,
  purchase_tax_rate: ofTax,
};

const help: Partial<Record<SettingName, string>> = {
  auto_auditing: "开启后，单据保存即生效；关闭后，单据审核后才会变动库存和欠款",
  enable_quality: "开启后，商品可设置保质期，出入库时可填写生产日期",
  enable_nums1: "开启后，出入库和库存查询增加第二数量",
  auto_complete_sale: "开启后，新开销售单自动填写实收金额",
  auto_complete_purchase: "开启后，新开进货单自动填写实付金额",
  not_zero_sale: "开启后，出库数量不能超过库存数量",
  not_zero_batch: "开启后，开单选择批次时不显示没有库存的批次",
  open_price_mem: "开启后，开单时自动带出该客户或供应商的上次价格",
  open_salesman: "开启后，销售单和销售退货单可选择业务员",
  open_chkprice: "开启后，售价低于进价时不能保存",
  tax_price_open: "开启后，商品的销售价格作为含税价",
  tax_rate: "无需填写百分号，例如13%填写13",
  purchase_tax_price_open: "开启后，商品的进货价格作为含税价",
  purchase_tax_rate: "无需填写百分号，例如13%填写13",
  room_threshold: "新增商品时默认的库存预警数量",
  open_name_ajax: "开启后，开单选择商品时边输入边显示匹配的商品",
  open_goods_code_dup: "开启后，不同商品可以使用相同的条码",
  open_goods_name_dup: "开启后，不同商品可以使用相同的名称和规格",
  open_new_goods_bill: "开启后，智能开单时可以自动新增没有的商品",
  unit_max: "开启后，销售时默认使用商品的最大单位",
  unit_max_p: "开启后，进货时默认使用商品的最大单位",
  isCanZp: "开启后，开单时可将商品设为赠品",
  print_paper: "打印单据时默认使用的纸张",
  is_pf: "开启后，打印单据时尺码横向排列",
  integral_proportion: "每消费1元获得的积分，0表示不积分",
};

/**
 * The position is the stored id: "0" is A4 and "2" is 三等分. A new paper belongs at the end, or
 * stored ids change their meaning. An unknown id is worded as the second paper.
 */
const papers = ["A4", "二等分241*140mm", "三等分241*93mm", "190*130mm"].map((name, id) => ({ id: String(id), name }));
/**
 * Ids start at "1" and equal the number of digits, up to "8" or "4". The limit is read when the
 * sheet loads, not when the module does.
 */
const places = () =>
  Array.from({ length: isCanDecimalNew() ? 8 : 4 }, (_, at) => ({ id: String(at + 1), name: `${at + 1}位` }));

/**
 * A setting whose entry is "choice" must have a function here; sectionsFor calls it without a
 * check, and loading would fail.
 */
const choices: Partial<Record<SettingName, () => Named[]>> = {
  price_decimal_digits: places,
  num_decimal_digits: places,
  print_paper: () => papers,
};

/** The word for a stored choice. */
export const wordOf = (name: string, value: string) =>
  name === "print_paper" ? (papers.find(({ id }) => id === value) ?? papers[1]!).name : `${value}位`;

export const chosenNames = Object.keys(choices);

export const sectionsFor = (features: Features) =>
  settingSections.map(({ title, settings }) => ({
    title,
    fields: Object.entries(settings).map(([key, { label, entry }]): Field => {
      // Object.entries widens the keys to string; they come from the contract, so the cast holds.
      const name = key as SettingName;
      const own = { field: name, label, help: help[name], when: () => shown[name]?.(features) ?? true };
      if (entry === "choice") {
        return { ...own, entry: "sheet", placeholder: `请选择${label}`, load: async () => choices[name]!() };
      }
      // For other names the spread of false adds nothing.
      return { ...own, entry, ...(name === "notice" && { placeholder: "请输入备注信息" }) };
    }),
  }));
