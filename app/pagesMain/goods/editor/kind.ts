import { ratioFault } from "@contract/units";
import { basics, defineKind, recordSorting } from "@/components/record/kind";

const texts = ["name", "number", "spec", "class", "unit", "brand", "code", "buy", "sell", "retail"];
const others = ["location", "stocktip", "integral", "data", "imgs", "quality_day", "quality_tips_day", "quality_type"];

export const emptyGoods = () => ({
  ...Object.fromEntries([...texts, ...others].map((field) => [field, ""])),
  productstate: 0,
});

/** Its editor has sections of its own. */
export const goods = defineKind({
  record: "goods",
  module: "goods",
  title: "商品",
  editor: "/pagesMain/goods/goods",
  rights: basics,
  keywordPlace: "名称、简拼、条形码、编号、规格、备注",
  sortOptions: recordSorting,
  sections: [],
  rules: {
    name: "请输入名称",
    multi_unit_info: (value) =>
      (JSON.parse(String(value)) as { nums: string }[]).map(({ nums }) => ratioFault(nums)).find(Boolean),
  },
});
