import type { Module } from "../calls/call";
import { scarceStock } from "../stock/warnings";

export default { lists: { right: "room_add", read: scarceStock } } satisfies Module;
