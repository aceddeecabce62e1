import type { Module } from "../calls/call";
import { now } from "../calls/fields";

const KEPT_LOGS = 1000;

export default {
  getRoot: {
    right: "login",
    run: ({ user }) => ({ info: { rootList: [...user.codes].map((name) => ({ name })) } }),
  },
  recordLog: {
    right: "login",
    run({ db, user, fields }) {
      const content = (fields.content ?? "").slice(0, 2000);
      const id = db.insert("client_log", { user: user.id, content, time: now() });
      db.run("DELETE FROM client_log WHERE id <= ?", id - KEPT_LOGS);
      return { info: "" };
    },
  },
} satisfies Module;
