/*
 * Describes attributes as a record kind and adds two verbs of its own to the usual ones. treeLists
 * gives the attributes with their values nested, and sort stores the order that lists and tree
 * follow.
 */
import type { Answers } from "../calls/call";
import { writeLog } from "../calls/log";
import { forget } from "../db/search";
import { forgetUntradedOf } from "../goods/offered";
import { auxiliaryRights } from "../records/dictionary";
import { own, remark, text, type RecordKind } from "../records/kind";
import { recordVerbs } from "../records/verbs";

export const attribute: RecordKind<"attribute"> = {
  table: "attribute",
  title: "属性",
  rights: auxiliaryRights,
  fields: { name: text, data: remark },
  search: ["data"],
  row: own("id", "name", "data"),
  order: "place, id DESC",
  // Values are handled one by one, because forgetUntradedOf and the search entries both go by the
  // id of a value, not of its attribute.
  beforeDelete({ db }, id) {
    for (const value of db.all<{ id: number }>("SELECT id FROM attr WHERE pid = ?", id)) {
      forgetUntradedOf(db, value.id);
      forget(db, "attr", value.id);
    }
  },
};

interface Node {
  id: number;
  name: string;
}

export default {
  ...recordVerbs(attribute),
  treeLists: {
    right: "login",
    look({ db }) {
      // The values are read once and then shared out by pid in memory, which spares a query per
      // attribute.
      const values = db.all<Node & { pid: number }>("SELECT id, pid, name FROM attr ORDER BY id");
      const tree = db.all<Node>("SELECT id, name FROM attribute ORDER BY place, id DESC").map(({ id, name }) => {
        // Nothing is ticked at the start: checked and the counters begin at 0.
        const child = values.filter(({ pid }) => pid === id).map((value) => ({ ...value, checked: 0 }));
        return { id, name, isChild: child.length ? 1 : 0, isChildChecked: 0, childCheckedNums: 0, child };
      });
      return { info: tree };
    },
  },
  sort: {
    right: "auxiliary_edit",
    run(call) {
      // Empty and non-numeric parts are dropped, and 15 digits stay within what a number holds
      // exactly. The text "7,,x,3" gives 7 and 3.
      const ids = (call.fields.idStr ?? "").split(",").filter((id) => /^\d{1,15}$/.test(id));
      // Places count from 1 after the filtering, so 7 gets place 1 and 3 gets place 2. Attributes
      // that are not in the list keep the place they had.
      ids.forEach((id, index) => call.db.update("attribute", Number(id), { place: index + 1 }));
      writeLog(call, "修改属性顺序");
      return { info: "保存成功" };
    },
  },
} satisfies Answers<"attribute">;
