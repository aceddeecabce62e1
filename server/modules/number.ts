/*
 * Answers with the next number for the module that the request names.
 */
import type { Answers } from "../calls/call";
import { textOf } from "../calls/fields";
import { nextNumber } from "../numbers";

export default {
  get: { right: "login", run: ({ db, fields }) => ({ info: nextNumber(db, textOf(fields, "module")) }) },
} satisfies Answers<"number">;
