import type { Module } from "../calls/call";
import { expiringStock } from "../stock/expiry";

export default { lists: { right: "room_add", read: expiringStock } } satisfies Module;
