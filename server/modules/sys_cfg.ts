import type { Module } from "../calls/call";
import { textOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { readSettings, saveSettings, settingDefaults, sysCfg, type Settings } from "../company";
import { Refusal } from "../refusal";

const needed: Partial<Record<keyof Settings, string>> = {
  sys_name: "系统名称不能为空",
  room_threshold: "库存预警不能为空",
  integral_proportion: "积分比例不能为空",
  form_day: "图表天数不能为空",
};

export default {
  get: { right: "login", run: ({ db }) => ({ info: sysCfg(db) }) },
  all: {
    right: "senior_form",
    run: ({ db }) => ({ info: { list: Object.entries(readSettings(db)).map(([name, info]) => ({ name, info })) } }),
  },
  save: {
    right: "senior_form",
    run(call) {
      const { db, fields } = call;
      const names = (Object.keys(settingDefaults) as (keyof Settings)[]).filter((name) => fields[name] !== undefined);
      const values = Object.fromEntries(names.map((name) => [name, textOf(fields, name, { most: 2000 }).trim()]));
      for (const name of names) if (needed[name] && !values[name]) throw new Refusal(needed[name]);
      if (values.form_day !== undefined && !(Number(values.form_day) > 0)) throw new Refusal("图表天数不能为0");
      saveSettings(db, values);
      writeLog(call, "修改系统参数");
      return { info: "保存成功" };
    },
  },
} satisfies Module;
