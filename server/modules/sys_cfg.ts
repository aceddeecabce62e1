/*
 * Answers the calls that read and change the company's settings, and the one that clears its
 * books. A save goes through `changesOf`, which cuts the submitted screen down to the fields that
 * were edited and differ from what is stored, and then through `keep`, which writes and logs them
 * together. Both saving calls share these steps; `rplTpl` merely narrows them to names that begin
 * with `company_`. Refusals come before the first write, so one bad value leaves all settings as
 * they were.
 */
import { faultOfSettings, settings, type SettingName, type Settings } from "../../contract/settings";
import { isOn } from "../../contract/sysCfg";
import type { Answers, Call } from "../calls/call";
import { jsonOf, textOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { readSettings, saveSettings, sysCfg } from "../company";
import { clearBooks } from "../clearBooks";
import { receiptHead } from "../letterheads";
import { Refusal } from "../refusal";

/**
 * One to nine digits, then perhaps a point and one to four more: 12.5 passes, while -1, .5, 1e3
 * and 1.23456 do not.
 */
const isDigits = (text: string) => /^\d{1,9}(\.\d{1,4})?$/.test(text);

/** Settings that hold one of a few values, or a number within bounds: any other would stop lists and bills. */
const places = (text: string) => /^[1-4]$/.test(text);
/**
 * Text that is no number becomes NaN and fails; an empty text becomes 0 and passes.
 */
const percent = (text: string) => Number(text) <= 100;
const fits: Partial<Record<SettingName, (text: string) => boolean>> = {
  price_decimal_digits: places,
  num_decimal_digits: places,
  print_paper: (text) => /^[0-3]$/.test(text),
  form_day: (text) => /^\d+$/.test(text) && Number(text) <= 366,
  tax_rate: percent,
  purchase_tax_rate: percent,
};

/** What the call changes. It carries the whole screen, and under `loaded` what that screen began with. */
function changesOf({ db, fields }: Call, among: readonly (typeof settings)[number][] = settings) {
  const loaded = jsonOf<Partial<Settings>>(fields, "loaded", {});
  const stored = readSettings(db);
  return among.flatMap(({ name, title, label, entry }) => {
    // A field the user left alone is skipped, so an old screen cannot undo a later change: loaded
    // 2, stored 3 by now, submitted 2 changes nothing.
    if (fields[name] === undefined || fields[name] === loaded[name]) return [];
    const value = textOf(fields, name, { most: 2000, label }).trim();
    if (entry === "switch" && value !== "0" && value !== "1") throw new Refusal(`${label}的值不正确`);
    if (entry === "digit" && value && !isDigits(value)) throw new Refusal(`${label}请输入数字`);
    // Bounds apply only to a value that would replace the stored one. A setting without an entry
    // in `fits` yields undefined here, which is not false, and passes.
    if (value !== stored[name] && fits[name]?.(value) === false) throw new Refusal(`${label}的值不正确`);
    return value === stored[name] ? [] : [{ name, title, label, entry, value }];
  });
}

type Change = ReturnType<typeof changesOf>[number];
function described({ title, label, entry, value }: Change) {
  const onOrOff = value === "1" ? "开" : "关";
  return `${title}·${label}【${entry === "switch" ? onOrOff : value.slice(0, 50)}】`;
}

function keep(call: Call, changes: Change[]) {
  if (!changes.length) return;
  saveSettings(call.db, Object.fromEntries(changes.map(({ name, value }) => [name, value])));
  writeLog(call, `修改系统参数：${changes.map(described).join("，")}`);
}

export default {
  get: {
    right: "login",
    look(call) {
      const info = { ...sysCfg(call.db), merchantInfo: receiptHead(call) };
      return { info: call.user.isOwner ? info : { ...info, isAdmin: "0" } };
    },
  },
  all: {
    right: "senior_form",
    look({ db }) {
      const stored = readSettings(db);
      return { info: { list: settings.map(({ name }) => ({ name, info: stored[name] })) } };
    },
  },
  save: {
    right: "senior_form",
    run(call) {
      const fault = faultOfSettings(call.fields);
      if (fault) throw new Refusal(fault);
      keep(call, changesOf(call));
      return { info: "保存成功" };
    },
  },
  rplTpl: {
    right: "senior_form",
    run(call) {
      const head = settings.filter(({ name }) => name.startsWith("company_"));
      keep(call, changesOf(call, head));
      return { info: "设置成功" };
    },
  },
  reInit: {
    right: "owner",
    run(call) {
      const { db, fields } = call;
      // The right `owner` is not enough by itself: `isAdmin` must be on as well.
      if (!isOn(sysCfg(db).isAdmin)) throw new Refusal("抱歉您没有此权限");
      const keepsGoods = fields.isKeepGoods === "1";
      clearBooks(db, keepsGoods);
      writeLog(call, `系统初始化【${keepsGoods ? "保留商品" : "全部"}】`);
      return { info: "初始化成功" };
    },
  },
} satisfies Answers<"sys_cfg">;
