import { toBrandChoose, toUnitChoose } from "@/trait/chooserJump";
import type { Field } from "../form-field/field";

/** The barcode, which can also be scanned, stands between the two. */
export const firstFields: readonly Field[] = [
  { field: "name", label: "名称" },
  { field: "number", label: "编号" },
];
export const furtherFields: readonly Field[] = [
  { field: "spec", label: "规格型号" },
  {
    field: "brand",
    label: "品牌",
    placeholder: "请选品牌",
    entry: "choose",
    open: toBrandChoose,
    key: "brandChooseRet",
  },
  { field: "unit", label: "单位", placeholder: "请选单位", entry: "choose", open: toUnitChoose, key: "unitChooseRet" },
  { field: "location", label: "货位" },
  { field: "data", label: "备注信息" },
];

/** What a list of goods is filtered by at first. */
export const goodsFields = () => ({
  ...Object.fromEntries([...firstFields, ...furtherFields].map(({ field }) => [field, ""])),
  code: "",
  class: "",
  productstate: 0,
});
