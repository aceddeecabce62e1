/*
 * Describes shops as a kind of record for the shared record verbs, and adds two verbs for the
 * heading on a shop's documents. Reading the heading goes through `pictureHead`; saving it
 * replaces the row of the user's own shop.
 */
import type { Answers } from "../calls/call";
import { textOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { companyWords, pictureHead } from "../letterheads";
import { basicsRights } from "../records/dictionary";
import { own, remark, textFields, type RecordKind } from "../records/kind";
import { partnerSearch } from "../records/partner";
import { recordVerbs } from "../records/verbs";
import { Refusal } from "../refusal";

export const merchant: RecordKind<"merchant"> = {
  table: "merchant",
  title: "门店",
  rights: { ...basicsRights, add: "basics_add / senior_add" },
  fields: { ...textFields("name", "number", "contacts", "tel", "add", "bank", "account", "tax"), data: remark },
  search: partnerSearch,
  row: own("id", "name", "number", "tel"),
  grant: "merchant",
  beforeDelete({ db }, id) {
    // Users already marked as removed don't hold a shop back.
    if (db.get("SELECT 1 FROM user WHERE merchant = ? AND removed = 0", id)) throw new Refusal("已被使用，无法删除");
  },
};

export default {
  ...recordVerbs(merchant),
  getRiseInfo: { right: "login", look: (call) => ({ info: pictureHead(call) }) },
  saveRise: {
    right: "login",
    run(call) {
      const { db, fields, user } = call;
      const name = textOf(fields, "name").trim();
      if (!name) throw new Refusal("请输入名称");
      // Clearing first leaves one row for each shop. Users without a shop share the row under 0.
      db.run("DELETE FROM letterhead WHERE merchant = ?", user.merchant ?? 0);
      const data = textOf(fields, "data", { most: 600, label: "备注" });
      const add = textOf(fields, "add");
      // The screen posts all that it shows: what the company says anyway goes on following it.
      const company = companyWords(call);
      // Null means "as the company says". If the company's name is "A" and the user posts "A",
      // null is stored; "B" is stored as "B".
      db.insert("letterhead", {
        merchant: user.merchant ?? 0,
        name: name === company.name ? null : name,
        add: add === company.add ? null : add,
        data,
      });
      writeLog(call, `修改单据抬头【${name}】`);
      return { info: "保存成功" };
    },
  },
} satisfies Answers<"merchant">;
