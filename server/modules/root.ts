/*
 * Shows and saves the rights of a staff member. At load time it builds the groups of checkboxes
 * from the bill kinds, some fixed titles and the list of known right codes, and from those groups
 * the captions for the log. Reading returns the groups, a 1 or 0 for each code, and a version of
 * the codes held. Saving replaces the codes, checks the request against the state before and
 * after, and logs the difference.
 */
import { allBillKinds, billFacts, listedTitle } from "../../contract/bills";
import { rightCodes } from "../../contract/rights";
import type { RightGroup } from "../../contract/replies/company";
import type { Answers, Call } from "../calls/call";
import { jsonOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { demandSight, setCodes, sightOf } from "../calls/rights";
import { demandFresh, versionOf } from "../calls/version";
import { findRecord } from "../records/verbs";
import { Refusal } from "../refusal";
import { user } from "./user";

/**
 * Each suffix is joined to each title's prefix, so customer and edit give customer_edit.
 * Combinations that are no known right are dropped by items.
 */
const suffixes = { form: "查看", add: "新增", edit: "修改", del: "删除", auditing: "审核" };

/** By the beginning of their codes. */
const titles: Record<string, string> = {
  ...Object.fromEntries(
    allBillKinds.flatMap((kind) => {
      // A kind without an approval prefix of its own uses its rights prefix; one with neither gets
      // no group. Kinds that share a prefix share one group, titled by the last of them.
      const { rightsPrefix, approvalPrefix = rightsPrefix } = billFacts(kind);
      return approvalPrefix ? [[approvalPrefix, listedTitle(kind)]] : [];
    }),
  ),
  customer: "客户",
  basics: "商品与基础资料",
  auxiliary: "辅助资料",
};

const single = {
  room_add: "库存与盘点（盘点需其他出入库）",
  data_form: "统计报表",
  eft_form: "资金账户",
  index_sale_form: "首页销售数据",
  index_cash_form: "首页收支图表",
  index_assets_form: "首页资产数据",
  senior_form: "店铺管理",
  senior_add: "新增职员、业务员、门店",
  price_edit: "修改价格",
};

/**
 * These work the other way round: holding the code takes the sight of a price away.
 */
const hiding = { purchase_price: "隐藏进货价", sale_price: "隐藏销售价" };

/**
 * Keeps only names whose code is in rightCodes, so a new suffix or title can add no checkbox for a
 * right that does not exist.
 */
const items = (names: Record<string, string>) =>
  Object.entries(names)
    .filter(([val]) => rightCodes.some((code) => code === val))
    .map(([val, name]) => ({ val, name, isHas: val === "price_edit" ? "0" : "1" }));

const groups: RightGroup[] = [
  ...Object.entries(titles).map(([kind, name]) => ({
    name,
    list: items(Object.fromEntries(Object.entries(suffixes).map(([suffix, label]) => [`${kind}_${suffix}`, label]))),
  })),
  { name: "其他权限", list: items(single) },
  { name: "价格隐藏", tips: "勾选后将隐藏对应价格", list: items(hiding) },
];

/**
 * Rights from a titled group need the title to be understood in the log: 查看 under 客户 becomes 客户查看.
 * Names from the other two groups stand alone.
 */
const captions = new Map(
  groups.flatMap((group) =>
    group.list.map(({ val, name }) => [val, Object.values(titles).includes(group.name) ? group.name + name : name]),
  ),
);

/** What the log says of a change. */
function changed(before: readonly string[], after: readonly string[]) {
  // Yields an empty list when nothing changed in this direction, so that the word does not appear
  // with nothing behind it.
  const named = (word: string, codes: readonly string[]) =>
    codes.length ? [`${word}${codes.map((code) => captions.get(code)).join("、")}`] : [];
  const given = after.filter((code) => !before.includes(code));
  const taken = before.filter((code) => !after.includes(code));
  // Going from basics_form to basics_edit reads "勾选商品与基础资料修改；取消商品与基础资料查看". Equal sets leave an
  // empty text, which is replaced by 无变化.
  return [...named("勾选", given), ...named("取消", taken)].join("；") || "无变化";
}

/**
 * Both verbs go through here, so a user of type 1, the owner, can neither be shown nor given a set
 * of rights.
 */
function staff(call: Call) {
  const found = findRecord(call, user);
  if (found.type === 1) throw new Refusal("店主拥有全部权限，无需设置");
  return found;
}

export default {
  get_root: {
    right: "senior_form + senior_add",
    look(call) {
      const { id } = staff(call);
      const { codes } = sightOf(call.db, id);
      const root = rightCodes.map((name) => ({ name, info: codes.some((code) => code === name) ? "1" : "0" }));
      // The version is derived from the codes themselves, so it changes with them and needs no
      // counter.
      return { info: { cfg: groups, root, version: versionOf(codes) } };
    },
  },
  set_root: {
    right: "senior_form + senior_add",
    run(call) {
      const { id, name } = staff(call);
      const entries = jsonOf<{ name: string; info: string | number }[]>(call.fields, "arr", []);
      // A request without entries is refused rather than taken as "no rights". To remove all
      // rights, the entries must come with info other than 1.
      if (!entries.length) throw new Refusal("没有可保存的权限");
      // The flag may arrive as the number 1 or the text "1"; a null entry counts as not held.
      const held = entries.filter((entry) => String(entry?.info) === "1").map((entry) => entry.name);
      // Has to be read before setCodes, which replaces the codes that the checks and the log
      // compare with.
      const before = sightOf(call.db, id);
      setCodes(call.db, id, held);
      // Compares using the codes as they stand after the write, read back from the database, so it
      // cannot move above setCodes.
      demandFresh(call.fields, before.codes, sightOf(call.db, id).codes);
      demandSight(call.db, call.user, id, before);
      writeLog(call, `修改职员【${name}】权限：${changed(before.codes, held)}`);
      return { info: "保存成功" };
    },
  },
} satisfies Answers<"root">;
