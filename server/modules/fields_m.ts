/*
 * Keeps, per form, the captions and the visibility that differ from the built-in ones. Reading
 * lays the stored rows over the fields that formFields knows; saving writes rows for the known
 * fields it was sent; resetting deletes the rows, which brings the defaults back. Each verb starts
 * with formOf, so an unknown module is refused before the table is touched.
 */
import { listedTitle, type FieldsModule } from "../../contract/bills";
import type { Answers, Call } from "../calls/call";
import { jsonOf, textOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { holds } from "../calls/rights";
import { formFields, isAlwaysShown } from "../formFields";
import { Refusal } from "../refusal";

/**
 * Comes from the caller's JSON unchecked, so each member may be missing and show may be a number
 * or text.
 */
interface Entry {
  field?: string;
  label?: string;
  show?: number | string;
}

interface Stored {
  field: string;
  label: string | null;
  show: number;
}

function formOf({ fields }: Call) {
  const module = textOf(fields, "module");
  const captions = formFields(module);
  if (!captions) throw new Refusal("表单不存在");
  const title = module === "goods" ? "商品" : listedTitle(module as Exclude<FieldsModule, "goods">);
  return { module, captions, title };
}

export default {
  getCfg: {
    right: "login",
    look(call) {
      const { module, captions } = formOf(call);
      const stored = call.db.all<Stored>("SELECT field, label, show FROM field_setting WHERE module = ?", module);
      // Keyed by field, so that a field without a row falls back to a null labelRet and a show of
      // 1.
      const chosen = new Map(stored.map((entry) => [entry.field, entry]));
      const list = Object.entries(captions).map(([field, label]) => {
        const mustShow = isAlwaysShown(module, field);
        return {
          field,
          label,
          labelRet: chosen.get(field)?.label ?? null,
          // It may have been hidden before it had to be shown.
          show: mustShow ? 1 : (chosen.get(field)?.show ?? 1),
          mustShow: mustShow ? 1 : 0,
        };
      });
      return { info: { list, isCanFieldsM: holds(call.user, "senior_form") ? "1" : "0" } };
    },
  },
  setCfg: {
    right: "senior_form",
    run(call) {
      const { module, captions, title } = formOf(call);
      // Object.hasOwn keeps inherited names such as "constructor" out, and the optional chaining
      // drops a null entry instead of throwing on it.
      const entries = jsonOf<Entry[]>(call.fields, "cfg", []).filter(
        (entry) => typeof entry?.field === "string" && Object.hasOwn(captions, entry.field),
      );
      if (!entries.length) throw new Refusal("没有可保存的字段");
      for (const { field = "", label, show } of entries) {
        // The cut to 50 comes before the comparison. An empty caption, or one equal to the
        // built-in, is stored as null, so the field goes on following the built-in caption.
        const caption = String(label ?? "").slice(0, 50);
        call.db.run(
          "INSERT OR REPLACE INTO field_setting (module, field, label, show) VALUES (?, ?, ?, ?)",
          module,
          field,
          caption && caption !== captions[field] ? caption : null,
          isAlwaysShown(module, field) || String(show) !== "0" ? 1 : 0,
        );
      }
      writeLog(call, `修改字段配置【${title}】`);
      return { info: "保存成功" };
    },
  },
  reset: {
    right: "senior_form",
    run(call) {
      const { module, title } = formOf(call);
      call.db.run("DELETE FROM field_setting WHERE module = ?", module);
      writeLog(call, `还原字段配置【${title}】`);
      return { info: "还原成功" };
    },
  },
} satisfies Answers<"fields_m">;
