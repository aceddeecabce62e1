import type { Db } from "../server/db/database";
import { customer } from "../server/modules/customer";
import { rememberRecord } from "../server/records/search";

const places = "杭州 宁波 温州 嘉兴 湖州 绍兴 金华 衢州 舟山 台州 丽水 义乌".split(" ");
const words = "恒 兴 丰 足 佳 美 惠 民 万 家 乐 联 华 福 满 新 利 广 源 永 盛 百 隆 达".split(" ");
const trades = "商贸有限公司 百货商行 日用品批发部 生活超市 便利店 杂货店".split(" ");
const families = "王 李 张 刘 陈 杨 赵 黄 周 吴 徐 孙 胡 朱 高 林 何 郭 马 罗".split(" ");

/** Always the same names, so that two measurements compare. */
export function addCustomers(db: Db, count: number) {
  let state = 7;
  const pick = <T>(from: T[]) => {
    state = (state * 48_271) % 2_147_483_647;
    return from[state % from.length]!;
  };
  const digits = [..."0123456789"];
  db.transaction(() => {
    for (let index = 1; index <= count; index++) {
      const id = db.insert("customer", {
        name: pick(places) + pick(words) + pick(words) + pick(words) + pick(trades),
        number: `M${index}`,
        contacts: pick(families) + pick(words),
        tel: `13${Array.from({ length: 9 }, () => pick(digits)).join("")}`,
      });
      rememberRecord(db, customer, id);
      const amount = String(index % 5000);
      db.insert("book_customer", { party: id, amount, time: "", type: 14 });
    }
  });
}
