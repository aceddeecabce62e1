/*
 * Ranks goods and their items by the quantity sold. The database sums the movements of sales by
 * goods and item, and each row is then filled in with what the goods' record says.
 */
import type { Answers, Call } from "../calls/call";
import { list } from "../calls/lists";
import { tellers } from "../calls/tells";
import { codeShown, findGoods } from "../goods/store";
import { named } from "../records/names";
import { itemInfo, reportedGoods, secondQuantities } from "../reports/goods";
import { movedRows } from "../reports/selection";

/** What sold best, by goods and item; what was brought back is taken off. */
function goodsRanking(call: Call) {
  const { db } = call;
  const { quantity } = tellers(call);
  const { isEnableNums1, second } = secondQuantities(call);
  // Selling lowers stock, so the sums are negative: 5 sold give -5, shown as 5. Sorted upwards, -5
  // comes before -3 and the best seller stands first. Goods and item settle ties, which keeps the
  // order the same from page to page.
  return list(
    call,
    {
      ...movedRows(call, "sale", "goods"),
      columns: "moved.goods, moved.attr, decimal(-sum(moved.amount)) AS nums, decimal(-sum(moved.nums1)) AS nums1",
      group: "moved.goods, moved.attr",
      order: "sum(moved.amount), moved.goods, moved.attr",
    },
    ({ goods, attr, nums, nums1 }: { goods: number; attr: string; nums: string; nums1: string }) => {
      // Two lookups are needed: this one gives the goods as reports show them, the next one the
      // class, codes and remark.
      const { name, number, spec, location, img, imgBig, brandinfo } = reportedGoods(db, goods).goodsinfo;
      const stored = findGoods(db, goods);
      return {
        img,
        imgBig,
        name,
        attr: itemInfo(db, goods, attr)?.name ?? "",
        number: number || "暂无",
        spec,
        location,
        brand: brandinfo?.name ?? "",
        class: named(db, "goods_class", stored.goods.class)?.name ?? "",
        code: codeShown(stored, attr),
        data: stored.goods.data,
        totalNums: quantity(nums),
        isEnableNums1,
        nums1: second(nums1),
      };
    },
  );
}

export default {
  goodsFormList: { right: "data_form", read: goodsRanking },
} satisfies Answers<"rank">;
