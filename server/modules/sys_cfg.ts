import type { Module } from "../calls/call";
import { sysCfg } from "../company";

export default {
  get: { right: "login", run: ({ db }) => ({ info: sysCfg(db) }) },
} satisfies Module;
