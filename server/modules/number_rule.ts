/*
 * Shows and changes the rules by which bill numbers are built: a prefix, optional date and random
 * parts, and a serial of fixed length. Every answer passes through `shown`, which turns the stored
 * numbers into texts and adds the rule in words. Saving looks the rule up, checks its version and
 * the typed values, and tries out a number before it writes.
 */
import { each } from "../../contract/each";
import { LONGEST_NUMBER, numberOf, type NumberRule } from "../../contract/numbers";
import { isOn } from "../../contract/sysCfg";
import type { Answers, Call } from "../calls/call";
import { idOf, textOf } from "../calls/fields";
import { list } from "../calls/lists";
import { writeLog } from "../calls/log";
import { demandNewest } from "../calls/version";
import { Refusal } from "../refusal";

const parts = { year: "年", month: "月", day: "日", rand: "随机" } as const;
const names = Object.keys(parts) as (keyof typeof parts)[];

interface Rule extends NumberRule {
  id: number;
  name: string;
  version: number;
}

/** As texts, with the whole rule in words. */
function shown({ id, name, prefix, len, version, ...rule }: Rule) {
  // Prefix "XS" with year and month on and a length of 4 reads "XS + 年 + 月 + 4位序号".
  const words = [
    prefix,
    ...names.filter((part) => isOn(rule[part])).map((part) => parts[part]),
    `${String(len)}位序号`,
  ];
  const on = each(names, (part) => String(rule[part]));
  return { id, name, rule: words.join(" + "), prefix, len: String(len), ...on, version };
}

const columns = "id, name, prefix, len, year, month, day, rand, version";

function findRule({ db, fields }: Call) {
  const found = db.get<Rule>(`SELECT ${columns} FROM number_rule WHERE id = ?`, idOf(fields));
  if (!found) throw new Refusal("记录不存在");
  return found;
}

export default {
  lists: {
    right: "senior_form",
    read: (call) => list(call, { columns, from: "number_rule", order: "id" }, shown),
  },
  getInfo: { right: "senior_form", look: (call) => ({ info: shown(findRule(call)) }) },
  save: {
    right: "senior_form",
    run(call) {
      const { db, fields } = call;
      const { id, name, version } = findRule(call);
      // A save that began from an older version stops here, before anything is written.
      demandNewest(fields, version);
      const prefix = textOf(fields, "prefix", { label: "编号前缀" }).trim();
      const len = textOf(fields, "len", { label: "编号位数" }).trim();
      if (!prefix) throw new Refusal("请输入编号前缀");
      if (!/^\d+$/.test(len)) throw new Refusal("请输入编号位数");
      const flag = (part: keyof typeof parts) => Number(isOn(fields[part]));
      const rule = { year: flag("year"), month: flag("month"), day: flag("day"), rand: flag("rand") };
      // A sample number is built to measure the whole length, prefix and parts included. Month 11
      // is December, as months count from 0, so month and day both have two digits.
      const longest = numberOf({ prefix, len, ...rule }, new Date(2000, 11, 31), 1, 0);
      if (Number(len) > LONGEST_NUMBER || longest.length > LONGEST_NUMBER)
        throw new Refusal(`单号不能超过${LONGEST_NUMBER}个字`);
      // Raising the version makes every other copy still open on a screen outdated.
      db.update("number_rule", id, { prefix, len: Number(len), ...rule, version: version + 1 });
      // Read again after the update, so that the log and the screen get what is stored.
      const newInfo = shown(findRule(call));
      writeLog(call, `修改单号规则【${name}】：${newInfo.rule}`);
      return { info: "保存成功", newInfo };
    },
  },
} satisfies Answers<"number_rule">;
