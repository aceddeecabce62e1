/*
 * Lists the parts a package is made of, in order of part, each with its picture, name, prices and
 * count. Every part is loaded through findGoods, one after the other.
 */
import type { Answers } from "../calls/call";
import { idOf } from "../calls/fields";
import { pricesOf, unitIn } from "../goods/prices";
import { picturesOf } from "../goods/rows";
import { findGoods } from "../goods/store";

export default {
  getCom: {
    right: "login",
    look({ db, fields }) {
      const parts = db.all<{ part: number; nums: string }>(
        "SELECT part, nums FROM goods_package WHERE package = ? ORDER BY part",
        idOf(fields),
      );
      const list = parts.map(({ part, nums }) => {
        const stored = findGoods(db, part);
        // The same unit serves for both prices and for the name shown, so these always belong
        // together.
        const unit = unitIn(stored, "");
        const { sell, retail } = pricesOf(stored, unit);
        const { name, imgs } = stored.goods;
        return { img: picturesOf(imgs).img, name, price: sell, retail_spe: retail, nums, unitName: unit.name };
      });
      return { info: { list } };
    },
  },
} satisfies Answers<"goods_package">;
