/*
 * Ends the login whose token the request carries, then confirms it.
 */
import type { Module } from "../calls/call";
import { endLogin } from "../calls/users";

export default {
  does: {
    right: "login",
    run({ db, fields }) {
      endLogin(db, fields.token ?? "");
      return { info: "退出成功" };
    },
  },
} satisfies Module;
