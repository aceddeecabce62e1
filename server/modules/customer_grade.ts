/*
 * Answers every logged-in caller with the names kept under customer_grade.
 */
import type { Answers } from "../calls/call";
import { namesOf } from "../records/names";

export default {
  all: { right: "login", look: ({ db }) => ({ info: namesOf(db, "customer_grade") }) },
} satisfies Answers<"customer_grade">;
