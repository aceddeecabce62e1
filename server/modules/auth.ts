import type { Module } from "../calls/call";
import { jsonOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { demandSight, grantKinds, sightOf, type GrantKind } from "../calls/rights";
import { findRecord } from "../records/verbs";
import { Refusal } from "../refusal";
import { user } from "./user";

const tableOf = (kind: GrantKind) => (kind === "db_warehouse" ? "warehouse" : kind);

export default {
  get_auth: {
    right: "senior_form + senior_add",
    run(call) {
      const { id } = findRecord(call, user);
      const info = grantKinds.map((kind) => ({
        name: kind,
        info: call.db.all(
          `SELECT id, name FROM ${tableOf(kind)}
           WHERE id IN (SELECT record FROM user_grant WHERE user = ? AND kind = ?) ORDER BY id`,
          id,
          kind,
        ),
      }));
      return { info: { info } };
    },
  },
  set_auth: {
    right: "senior_form + senior_add",
    run(call) {
      const { db, fields } = call;
      const { id, name, type } = findRecord(call, user);
      if (type === 1) throw new Refusal("店主拥有全部权限，无需设置");
      const before = sightOf(db, id);
      db.run("DELETE FROM user_grant WHERE user = ?", id);
      for (const entry of jsonOf<{ name: string; info: (string | number)[] }[]>(fields, "arr", [])) {
        const kind = grantKinds.find((known) => known === entry?.name);
        if (!kind || !Array.isArray(entry.info)) throw new Refusal("提交的数据格式不正确");
        for (const record of new Set(entry.info.map(Number))) {
          if (!Number.isSafeInteger(record) || record <= 0) throw new Refusal("提交的数据格式不正确");
          db.insert("user_grant", { user: id, kind, record });
        }
      }
      demandSight(db, call.user, id, before);
      writeLog(call, `修改职员【${name}】数据授权`);
      return { info: "保存成功" };
    },
  },
} satisfies Module;
