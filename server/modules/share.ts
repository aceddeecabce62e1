/*
 * Exchanges a posted encodeStr for the token of a viewing.
 */
import type { Answers } from "../calls/call";
import { startViewing } from "../shares";

export default {
  getToken: { right: "open", run: ({ db, fields }) => ({ info: { token: startViewing(db, fields.encodeStr) } }) },
} satisfies Answers<"share">;
