import type { OpenBill } from "@contract/replies/loadedBills";
import { h, type FunctionalComponent } from "vue";

/** "销售单|XSD202612240001"; a narrow line ends between the two. Opening arrears have no number. */
const OpenBillName: FunctionalComponent<{ of: OpenBill }> = ({ of: { type, number } }) =>
  number ? [`${type.name}|`, h("wbr"), number] : type.name;
OpenBillName.props = ["of"];

export default OpenBillName;
