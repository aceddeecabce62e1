/*
 * Reads and replaces the grants that limit a staff member to certain records. Both verbs name the
 * granted records through grantsOf, which shows them as far as the caller's own grants allow.
 * get_auth hands out a version made from the stored grants, and set_auth checks freshness once the
 * new ones are written. An empty list for a kind means that the kind is not limited.
 */
import type { Named } from "../../contract/named";
import type { Answers, Call } from "../calls/call";
import { jsonOf } from "../calls/fields";
import { joined } from "../calls/lists";
import { writeLog } from "../calls/log";
import { granted, grantKinds, type GrantKind } from "../calls/grants";
import { demandSight, sightOf } from "../calls/rights";
import { demandFresh, versionOf } from "../calls/version";
import { findRecord } from "../records/verbs";
import { Refusal } from "../refusal";
import { user } from "./user";

/**
 * Typed by GrantKind, so that a new kind does not compile until it has a title.
 */
const titles: Record<GrantKind, string> = {
  merchant: "门店",
  customer: "客户",
  supplier: "供应商",
  warehouse: "仓库",
  user: "职员",
  account: "资金账户",
  db_warehouse: "调拨/库存查询仓库",
};

/** A deleted record keeps its place: without any the list would mean all. */
function grantsOf({ db, user: caller }: Call, id: number, kind: GrantKind): Named[] {
  // Both warehouse kinds point to the same table and differ in the kind stored with the grant.
  const table = kind === "db_warehouse" ? "warehouse" : kind;
  const { where, values } = joined([["record.id = held.record"], granted(db, caller, kind, "record.id")]);
  const name = kind === "user" ? "iif(record.removed, '已删除', record.name)" : "record.name";
  // A record within the caller's grants shows its name, one that exists outside them shows 其他 with
  // the title of its kind, and one that is gone shows 已删除. The values of the inner condition are
  // bound first, because their placeholders stand before those of user and kind.
  return db.all<Named>(
    `SELECT record AS id, ifnull((SELECT ${name} FROM ${table} AS record ${where}),
       iif(EXISTS (SELECT 1 FROM ${table} WHERE id = held.record), '其他${titles[kind]}', '已删除')) AS name
     FROM user_grant AS held WHERE user = ? AND kind = ? ORDER BY place, record`,
    ...values,
    id,
    kind,
  );
}

/** What the log says: the kinds that are limited, and to what. */
function described(call: Call, id: number) {
  const limits = grantKinds.flatMap((kind) => {
    const names = grantsOf(call, id, kind).map(({ name }) => name);
    // Seven names appear as the first five followed by 等7个, which keeps the log entry short.
    const more = names.length > 5 ? `等${names.length}个` : "";
    return names.length ? [`${titles[kind]}（${names.slice(0, 5).join("、")}${more}）`] : [];
  });
  return limits.join("，") || "所有数据";
}

export default {
  get_auth: {
    right: "senior_form + senior_add",
    look(call) {
      const { id } = findRecord(call, user);
      const info = grantKinds.map((kind) => ({ name: kind, info: grantsOf(call, id, kind) }));
      return { info: { info, version: versionOf([...sightOf(call.db, id).grants]) } };
    },
  },
  set_auth: {
    right: "senior_form + senior_add",
    run(call) {
      const { db, fields } = call;
      const { id, name, type } = findRecord(call, user);
      if (type === 1) throw new Refusal("店主拥有全部权限，无需设置");
      // Has to be read before the delete, as both checks below compare the old state with the new
      // one.
      const before = sightOf(db, id);
      // The grants are replaced as a whole: a kind that is not sent, or is sent with an empty
      // list, ends up unlimited.
      db.run("DELETE FROM user_grant WHERE user = ?", id);
      for (const entry of jsonOf<{ name: string; info: (string | number)[] }[]>(fields, "arr", [])) {
        const kind = grantKinds.find((known) => known === entry?.name);
        if (!kind || !Array.isArray(entry.info)) throw new Refusal("提交的数据格式不正确");
        // Numbers are made before duplicates are dropped, so "3", 3 and 8 become 3 at place 0 and
        // 8 at place 1.
        for (const [place, record] of [...new Set(entry.info.map(Number))].entries()) {
          if (!Number.isSafeInteger(record) || record <= 0) throw new Refusal("提交的数据格式不正确");
          db.insert("user_grant", { user: id, kind, record, place });
        }
      }
      // These checks read the rows just written, so they have to follow the loop.
      demandFresh(fields, [...before.grants], [...sightOf(db, id).grants]);
      demandSight(db, call.user, id, before);
      // described reads the stored grants again, so the entry tells the new state.
      writeLog(call, `修改职员【${name}】数据授权：${described(call, id)}`);
      return { info: "保存成功" };
    },
  },
} satisfies Answers<"auth">;
