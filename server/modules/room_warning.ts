/*
 * Lists scarce stock for users who hold room_add.
 */
import type { Answers } from "../calls/call";
import { scarceStock } from "../stock/warnings";

export default { lists: { right: "room_add", read: scarceStock } } satisfies Answers<"room_warning">;
