import type { Module } from "../calls/call";
import { sizeStatus } from "../goods/lineSettings";

export default {
  getStatus: { right: "login", look: (call) => ({ info: sizeStatus(call) }) },
} satisfies Module;
