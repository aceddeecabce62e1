import { dictionary } from "@/components/record/dictionary";
import { defineKind } from "@/components/record/kind";

/** What the expenses of a bill are for; 1 sales, 2 purchases. */
export const costtype = (type = "") =>
  defineKind({
    ...dictionary,
    record: "costtype",
    module: "costtype",
    title: "支出类型",
    editor: "/pagesOther/costtype/costtype",
    rights: { add: "otpayment_add", edit: "otpayment_edit", del: "otpayment_del" },
    filters: () => ({ type }),
  });
