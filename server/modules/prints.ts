/*
 * Adds to the receipt verbs for sales the saving of what receipts share: the shop's words and the
 * switches. Each of these verbs checks or narrows what was posted, stores it with the company or
 * the settings, writes to the log and gives the same answer.
 */
import { isReceiptKind } from "../../contract/receipt/fields";
import type { Module } from "../calls/call";
import { textOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { saveCompany, saveSettings } from "../company";
import { companyWords } from "../letterheads";
import { besideSwitch, receiptVerbs } from "../receipts/verbs";
import { Refusal } from "../refusal";

const receiptWords = ["name", "tel", "add"] as const;
/**
 * Only "1" switches on; a missing value or any other text is stored as "0".
 */
const switchOf = (value = "") => (value === "1" ? "1" : "0");
const done = { info: "设置成功" };

export default {
  ...receiptVerbs("sale"),
  updateMerchant: {
    right: "login",
    run(call) {
      // The field becomes part of a storage key below, so only the three listed words pass: "tel"
      // leads to `merchant_tel`.
      const word = receiptWords.find((name) => name === call.fields.field);
      if (!word) throw new Refusal("打印项不存在");
      const typed = textOf(call.fields, "val", { most: 1000 }).trim();
      // The screen posts what it shows: what the company says anyway goes on following it.
      saveCompany(call.db, { [`merchant_${word}`]: typed === companyWords(call)[word] ? "" : typed });
      writeLog(call, "修改小票店铺信息");
      return done;
    },
  },
  updatePf: {
    right: "login",
    run(call) {
      saveSettings(call.db, { is_pf: switchOf(call.fields.isPf) });
      writeLog(call, "修改小票服装批发");
      return done;
    },
  },
  updateHx: {
    right: "login",
    run(call) {
      const { module = "", val } = call.fields;
      // This must come before `besideSwitch` is read, which has its keys by receipt kind.
      if (!isReceiptKind(module)) throw new Refusal("单据类别不正确");
      saveCompany(call.db, { [besideSwitch[module]]: switchOf(val) });
      writeLog(call, "修改小票图片排列");
      return done;
    },
  },
} satisfies Module;
