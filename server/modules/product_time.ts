/*
 * Lists goods batches that have a production date, narrowed by batch and by a part of the date if
 * asked.
 */
import type { Answers } from "../calls/call";
import { batches } from "../goods/batches";
import { batchOf } from "../goods/serials";
import { contains } from "../records/kind";

export default {
  lists: {
    right: "login",
    read(call) {
      const batch = batchOf(call.fields.batch);
      const keyword = call.fields.keyword?.trim();
      // Without a batch or a keyword the entry is falsy instead of a condition.
      return batches(call, "product_time", [
        ["product_time <> ''"],
        batch !== undefined && ["batch = ?", batch],
        keyword && [contains("product_time"), keyword],
      ]);
    },
  },
} satisfies Answers<"product_time">;
