/*
 * Lists expiring stock for users who hold room_add.
 */
import type { Answers } from "../calls/call";
import { expiringStock } from "../stock/expiry";

export default { lists: { right: "room_add", read: expiringStock } } satisfies Answers<"room_expire">;
