import type { Call } from "./call";
import { now } from "./fields";

/** One row for every save, approval, reversal, deletion and change of settings or rights. */
export const writeLog = ({ db, user }: Pick<Call, "db" | "user">, text: string) =>
  db.insert("log", { user: user.id, text, time: now() });
