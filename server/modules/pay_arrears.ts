import { arrearsCount } from "../books/arrears";
import type { Module } from "../calls/call";

export default {
  count: { right: "quiet", read: (call) => arrearsCount(call, "supplier") },
} satisfies Module;
