import { goodsBillVerbs } from "../bills/goodsVerbs";
import type { Module } from "../calls/call";

export default { ...goodsBillVerbs("sale") } satisfies Module;
