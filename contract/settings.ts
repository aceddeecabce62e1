/**
 * Declares the settings of a company once, in a table of sections, and derives the rest from it.
 * The small builders fill in a setting's starting value and kind of field, the table's keys become
 * the type of valid names, and a flat list repeats the entries with their section's title. The
 * check before saving is separate: it takes raw strings by name and returns the first message that
 * applies, or undefined.
 */
interface Setting {
  label: string;
  /** In a company that has changed nothing. */
  start: string;
  entry: "switch" | "text" | "textarea" | "digit" | "choice";
}

/**
 * Values are strings throughout, so a switch starts as "0" or "1", not as a boolean. The declared
 * return type widens `start` and `entry`; under `as const` the table then keeps the literal
 * setting names, which the types below need.
 */
const off = (label: string): Setting => ({ label, start: "0", entry: "switch" });
const on = (label: string): Setting => ({ label, start: "1", entry: "switch" });
const text = (label: string, start = ""): Setting => ({ label, start, entry: "text" });
const number = (label: string, start: string): Setting => ({ label, start, entry: "digit" });
const choice = (label: string, start: string): Setting => ({ label, start, entry: "choice" });

/** Everything that a company sets for itself, as its screen shows it. */
export const settingSections = [
  {
    title: "基础信息",
    settings: {
      sys_name: text("系统名称", "Zorvik进销存"),
      company_name: text("公司名称"),
      company_tel: text("公司电话"),
      company_add: text("公司地址"),
      company_zy: text("公司主营"),
    },
  },
  {
    title: "开单",
    settings: {
      user_opt: on("制单人可选"),
      auto_auditing: off("自动审核"),
      enable_batch: off("启用批次"),
      enable_quality: off("启用保质期"),
      enable_serial: off("启用串码"),
      enable_nums1: off("启用双库存"),
      auto_complete_sale: off("销售时自动补齐实收金额"),
      auto_complete_purchase: off("进货时自动补齐实付金额"),
      not_zero_sale: off("禁止零库存出库"),
      not_zero_batch: off("隐藏零库存批次"),
      open_price_mem: on("开启价格记忆"),
      open_salesman: on("开启业务员"),
      open_chkprice: off("售价不低于进价"),
    },
  },
  {
    title: "销售税金",
    settings: {
      tax_open: off("启用税率"),
      tax_price_open: off("价格含税"),
      tax_rate: number("销售税率", "13"),
    },
  },
  {
    title: "进货税金",
    settings: {
      purchase_tax_open: off("启用税率"),
      purchase_tax_price_open: off("价格含税"),
      purchase_tax_rate: number("进货税率", "13"),
    },
  },
  {
    title: "偏好",
    settings: {
      price_decimal_digits: choice("价格小数位数", "2"),
      num_decimal_digits: choice("数量小数位数", "2"),
      room_threshold: number("库存预警默认值", "0"),
      open_name_ajax: off("开启商品下拉菜单"),
      open_goods_code_dup: off("开启商品条码可重复"),
      open_goods_name_dup: off("开启商品名称可重复"),
      open_new_goods_bill: on("开启新商品开单"),
      unit_max: off("销售默认大单位"),
      unit_max_p: off("进货默认大单位"),
      isCanZp: on("赠品"),
      sym: text("货币符号", "￥"),
    },
  },
  {
    title: "打印",
    settings: {
      print_paper: choice("默认打印纸张", "0"),
      is_pf: off("服装批发格式"),
    },
  },
  {
    title: "积分",
    settings: {
      integral_open: off("启用积分"),
      integral_proportion: number("积分比例", "1"),
    },
  },
  {
    title: "首页配置",
    settings: {
      form_day: number("图表天数", "7"),
      notice: { label: "公告信息", start: "", entry: "textarea" } as Setting,
    },
  },
] as const;

/**
 * Goes through the union member by member. A plain `keyof` on the union would give the keys that
 * all sections share, and as they share none, that is `never`.
 */
type KeyOfEach<Union> = Union extends unknown ? keyof Union : never;
export type SettingName = KeyOfEach<(typeof settingSections)[number]["settings"]>;
export type Settings = Record<SettingName, string>;

/**
 * Flat list in the order of the table. `Object.entries` types its keys as plain strings, hence the
 * cast. A name used in two sections would appear here twice.
 */
export const settings = settingSections.flatMap(({ title, settings: all }) =>
  (Object.entries(all) as [SettingName, Setting][]).map(([name, setting]) => ({ name, title, ...setting })),
);

/** What must not be empty, with what is said then, in the order in which it is looked for. */
const needed: Partial<Settings> = {
  sys_name: "系统名称不能为空",
  room_threshold: "库存预警默认值不能为空",
  integral_proportion: "积分比例不能为空",
  form_day: "图表天数不能为空",
};

/** Why these settings cannot be saved. What is not among them is not looked at. */
export function faultOfSettings(values: Partial<Record<string, string>>): string | undefined {
  // A missing name gives undefined, which is not "", so a partial save passes; a field of blanks
  // counts as empty. The order of `needed` picks the message when several are empty.
  const empty = Object.entries(needed).find(([name]) => values[name]?.trim() === "");
  if (empty) return empty[1];
  const { form_day } = values;
  // Written as "not above 0" so that text is refused too: Number("abc") is NaN, and NaN <= 0 would
  // be false. "0" and "-3" are refused, "0.5" passes. An empty value has already returned its own
  // message above.
  return form_day !== undefined && !(Number(form_day) > 0) ? "图表天数不能为0" : undefined;
}
