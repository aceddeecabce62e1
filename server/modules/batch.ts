/*
 * Lists the batches of goods and tells whether goods are tracked by batch or date. For a
 * stocktaking the listed rows pass through countable, which turns base quantities into the asked
 * unit and adds the figures a count starts from. Other callers get the rows as batches returns
 * them.
 */
import type { CountableBatch, StockedBatch } from "../../contract/replies/counts";
import { EMPTY_BATCH } from "../../contract/bills";
import { isOn } from "../../contract/sysCfg";
import { exact } from "../../contract/decimal";
import type { Answers, Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { readSettings } from "../company";
import { batches } from "../goods/batches";
import { unitIn } from "../goods/prices";
import { itemOf } from "../goods/references";
import { bySize, trackingOf } from "../goods/rows";
import { shelfLifeOf } from "../goods/shelfLife";
import { findGoods } from "../goods/store";
import { contains } from "../records/kind";
import { markNow, seenAt } from "../stocktaking/reading";

/** Batches to be counted in the asked unit: its part of what lies there, as on the line. */
function countable({ db, fields }: Call, rows: StockedBatch[]): CountableBatch[] {
  const stored = findGoods(db, idOf(fields, "goods"));
  const { ratio, slot } = unitIn(stored, fields.unitId);
  // The first unit in the order of bySize that is larger than the asked one; the largest unit has
  // none.
  const larger = bySize(stored.units).find((unit) => exact(unit.ratio).gt(ratio));
  const isEnableNums1 = Number(readSettings(db).enable_nums1);
  // Taken once before the loop, so that the rows share one mark.
  const mark = markNow(db);
  const spot = { goods: stored.goods.id, attr: itemOf(fields.attr), warehouse: idOf(fields, "warehouse") };
  return rows.map((row) => {
    // Whole larger units are taken off first, as they are counted on their own line. With units of
    // 1 and 12 and a stock of 30, asking for the unit of 1 takes off 24 and leaves 6.
    const inLarger = larger ? exact(row.nums).div(larger.ratio).round(0, 0).times(larger.ratio) : 0;
    const rest = exact(row.nums).minus(inLarger);
    // Asked for the unit of 12, the same 30 gives 2, rounded down. In slot 0 the rest is not
    // rounded, so a fraction of the unit survives.
    const digit = slot ? rest.div(ratio).round(0, 0) : rest;
    // Goods without multiple units are counted by the full quantity.
    const nums = stored.goods.open_multi_unit ? digit.toNumber() : Number(row.nums);
    const { batch = "", product_time_str: product_time } = row;
    // The marker for an empty batch is turned back into an empty text for this lookup, while the
    // row returned below keeps the marker.
    const seen = seenAt(db, mark, { ...spot, of: { batch: batch === EMPTY_BATCH ? "" : batch, product_time } });
    // The counted figures start out equal to the booked ones; zmNumsTotal and nums keep the whole
    // quantity in the base unit.
    return {
      ...row,
      batch,
      id: `${batch} ${product_time}`,
      zmNums: nums,
      sjNumsOr: nums,
      sjNums: nums,
      zmNumsTotal: Number(row.nums),
      nums: Number(row.nums),
      sjNums1: row.nums1,
      isEnableNums1,
      seen,
    };
  });
}

export default {
  lists: {
    right: "login",
    read(call) {
      const keyword = call.fields.keyword?.trim();
      const answer = batches(call, "batch, product_time", [keyword && [contains("batch"), keyword]]);
      // Only the rows are replaced, so the count and the rest of the answer stay as batches gave
      // them.
      return call.fields.isPd === "1" ? { ...answer, info: countable(call, answer.info) } : answer;
    },
  },
  getStatus: {
    right: "login",
    look({ db, fields }) {
      const goods = idOf(fields, "goodsId");
      const settings = readSettings(db);
      // Shelf life matters when the company has the setting on and the goods have a positive
      // number of days. Otherwise trackingOf decides.
      const isKept = isOn(settings.enable_quality) && shelfLifeOf(db, goods).quality_day > 0;
      return { info: "", extInfo: { isPt: isKept ? 1 : trackingOf(db, settings, goods ?? 0).isPtHas } };
    },
  },
} satisfies Answers<"batch">;
