import { isOn } from "../../contract/sysCfg";
import type { Module } from "../calls/call";
import { idOf } from "../calls/fields";
import { readSettings } from "../company";
import { batches } from "../goods/batches";
import { trackingOf } from "../goods/rows";
import { shelfLifeOf } from "../goods/shelfLife";
import { contains } from "../records/kind";

export default {
  lists: {
    right: "login",
    read(call) {
      const keyword = call.fields.keyword?.trim();
      return batches(call, "batch, product_time", [keyword && [contains("batch"), keyword]]);
    },
  },
  getStatus: {
    right: "login",
    run({ db, fields }) {
      const goods = idOf(fields, "goodsId");
      const settings = readSettings(db);
      const isKept = isOn(settings.enable_quality) && shelfLifeOf(db, goods).quality_day > 0;
      return { info: "", extInfo: { isPt: isKept ? 1 : trackingOf(db, settings, goods ?? 0).isPtHas } };
    },
  },
} satisfies Module;
