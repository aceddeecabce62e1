/*
 * Answers every logged-in caller with what sizeStatus reports.
 */
import type { Answers } from "../calls/call";
import { sizeStatus } from "../goods/lineSettings";

export default {
  getStatus: { right: "login", look: (call) => ({ info: sizeStatus(call) }) },
} satisfies Answers<"len_w">;
