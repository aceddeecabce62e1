/*
 * Lists the log, newest first, to holders of senior_form. What each may read depends on his
 * grants: readable turns them into conditions that list adds to the caller's own filters. An entry
 * whose user no longer exists is kept, with userinfo null.
 */
import type { Answers, Call } from "../calls/call";
import { list, type Condition } from "../calls/lists";
import { granted } from "../calls/grants";
import { contains } from "../records/kind";

const named = ["customer", "supplier", "warehouse", "db_warehouse", "account"] as const;

/** The log names records and bills of everybody: who is limited to some of them reads what he did himself. */
function readable({ db, user }: Call): Condition[] {
  // The column is only "NULL" because the condition is never run; it matters solely whether a
  // limit exists for the kind.
  if (named.some((kind) => granted(db, user, kind, "NULL"))) return [["log.user = ?", user.id]];
  const staff = [
    granted(db, user, "user", "log.user"),
    granted(db, user, "merchant", "(SELECT merchant FROM user WHERE id = log.user)"),
  ].filter((limit) => !!limit);
  // Each limit lets the user's own entries through as well. user.id comes before the other values
  // because its placeholder stands first.
  return staff.map(([sql, ...values]) => [`log.user = ? OR ${sql}`, user.id, ...values]);
}

export default {
  lists: {
    right: "senior_form",
    read: (call) =>
      list(
        call,
        {
          columns: "log.id, (SELECT name FROM user WHERE id = log.user) AS name, text, time",
          from: "log",
          where: readable(call),
          filters: { keyword: contains("text"), text: contains("text"), user: "log.user = ?" },
          time: "log.time",
          order: "log.time DESC, log.id DESC",
        },
        ({ name, ...row }: { name: string | null; text: string; time: string; id: number }) => ({
          ...row,
          userinfo: name === null ? null : { name },
        }),
      ),
  },
} satisfies Answers<"log">;
