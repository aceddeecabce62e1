/*
 * Answers the calls that load and change what a receipt looks like, with one set of verbs for each
 * kind of bill. Changes are rows in receipt_field, one for each field that was changed, and
 * settingsOf reads them back on each getSet. The pictures lie in the same table under a field name
 * of their own and are separated from the rest there. A bill's own figures come from receiptData.
 */
import { billRight } from "../../contract/billRights";
import { MOST_PICTURES, printsetOf, type ReceiptKind, type StoredField } from "../../contract/receipt/fields";
import type { ReceiptSet } from "../../contract/replies/receipts";
import { isOn } from "../../contract/sysCfg";
import { thumbOf } from "../../contract/picture";
import type { Answers, Call } from "../calls/call";
import { textOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { readSettings, sysCfg } from "../company";
import { Refusal } from "../refusal";
import { receiptData } from "./bill";
import { picturesOnPaper } from "./pictures";

/** Not a field of the paper: its text holds the pictures' addresses. */
const PICTURES = "img";

/**
 * The company setting that puts pictures beside each other, by kind of bill.
 */
export const besideSwitch = { sale: "isSaleHx", reSale: "isReSaleHx", purchase: "isPurchaseHx" } as const;

function settingsOf({ db, fields }: Call, kind: ReceiptKind): ReceiptSet {
  const stored = db.all<StoredField>("SELECT fieldid, text, ifshow FROM receipt_field WHERE kind = ?", kind);
  const cfg = stored.filter(({ fieldid }) => fieldid !== PICTURES);
  const pictures = stored.find(({ fieldid }) => fieldid === PICTURES)?.text ?? "";
  // Without pictures the split gives one empty text, which the filter drops. The limit applies to
  // addresses, before any file is looked at.
  const imgsBig = pictures.split(",").filter(Boolean).slice(0, MOST_PICTURES);
  const { open_salesman, enable_batch, enable_serial, enable_quality } = readSettings(db);
  const sysInfo = {
    isCanSalesman: open_salesman,
    isCanBatch: enable_batch,
    isCanSerial: enable_serial,
    isCanQuality: enable_quality,
  };
  // Drawing the pictures takes work, so it is done only when the call asks for it; others get "".
  const printImgStr = isOn(fields.isImgStr)
    ? picturesOnPaper({
        folder: db.folder,
        addresses: imgsBig,
        printset: printsetOf(kind, cfg),
        isBeside: isOn(sysCfg(db)[besideSwitch[kind]]),
      })
    : "";
  return { cfg, printImgStr, sysInfo, imgInfo: { imgs: imgsBig.map(thumbOf), imgsBig } };
}

/** What the receipts of one kind of bill are made from, and what a company changes on them. */
export function receiptVerbs(kind: ReceiptKind) {
  // Worked out once for each kind. It differs between kinds: a field of the sale can be unknown to
  // the return.
  const known = new Set([PICTURES, ...printsetOf(kind).map(({ fieldid }) => fieldid)]);
  return {
    getSet: { right: "login", read: (call) => ({ info: settingsOf(call, kind) }) },
    getData: { right: billRight(kind, "open"), read: (call) => ({ info: receiptData(call, kind) }) },
    upSet: {
      right: "login",
      run(call) {
        const { db, fields } = call;
        const { fieldId = "" } = fields;
        if (!known.has(fieldId)) throw new Refusal("打印项不存在");
        const text = textOf(fields, "text", { most: 1000 });
        // A missing or unreadable value becomes NaN, which is stored as 2 below, like everything
        // but 0 and 1.
        const ifshow = Number(fields.ifShow);
        db.run(
          "INSERT OR REPLACE INTO receipt_field (kind, fieldid, text, ifshow) VALUES (?, ?, ?, ?)",
          // 0 stays: who only names a field has not decided against it.
          kind,
          fieldId,
          text,
          [0, 1].includes(ifshow) ? ifshow : 2,
        );
        // The name sent as fieldname goes into the log only; the paper uses text.
        writeLog(call, `修改打印设置【${textOf(fields, "fieldname")}】`);
        return { info: "设置成功" };
      },
    },
    resetSet: {
      right: "login",
      run(call) {
        // Takes the pictures along, since they are a row of the same kind.
        call.db.run("DELETE FROM receipt_field WHERE kind = ?", kind);
        writeLog(call, "还原打印设置");
        return { info: "还原成功" };
      },
    },
  } satisfies Answers<"prints" | "prints_re_sale" | "prints_purchase">;
}
