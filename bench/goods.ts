import type { Db } from "../server/db/database";
import { goodsKind } from "../server/goods/save";
import { rememberRecord } from "../server/records/search";

const makers = "云柔 净衣 山泉 棉语 洁净 清风 晨光 白瓷坊 星桥 海风".split(" ");
const kinds = "抽纸 洗衣液 保温杯 毛巾 收纳箱 垃圾袋 洗洁精 玻璃杯 四件套 数据线 充电器 台灯".split(" ");

/** Every third comes in three units, every tenth in two colours. */
export function addGoods(db: Db, count: number) {
  const units = db.all<{ id: number }>("SELECT id FROM unit ORDER BY id LIMIT 3").map(({ id }) => id);
  const values = db.all<{ id: number; name: string }>("SELECT id, name FROM attr ORDER BY id LIMIT 2");
  const prices = { buy: "5", sell: "8", retail: "10" };
  db.transaction(() => {
    for (let index = 1; index <= count; index++) {
      const id = db.insert("goods", {
        name: `${makers[index % 10]}${kinds[index % 12]}${index % 997}号`,
        number: `G${index}`,
        code: String(6_900_000_000_000 + index),
        spec: `${index % 50}只装`,
        unit: units[0]!,
        open_multi_unit: Number(index % 3 === 0),
        ...prices,
      });
      if (index % 3 === 0) {
        db.insert("goods_unit", { goods: id, slot: 1, unit: units[1]!, ratio: "6" });
        db.insert("goods_unit", { goods: id, slot: 2, unit: units[2]!, ratio: "24" });
      }
      if (index % 10 === 0) {
        values.forEach(({ id: value, name }, place) => {
          db.insert("goods_item", { goods: id, item: String(value), name, place });
          db.insert("goods_value", { goods: id, value });
        });
      }
      rememberRecord(db, goodsKind, id);
    }
  });
}
