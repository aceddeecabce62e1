import type { LineField, LineFields } from "../../contract/replies/lineFields";
import { isOn } from "../../contract/sysCfg";
import type { Call, Module } from "../calls/call";
import { idOf } from "../calls/fields";
import { readSettings } from "../company";
import type { Db } from "../db/database";

type Field = Omit<LineField, "val">;

/** What the lines of a company's bills carry beside goods, quantity and price. */
const defaults = {
  /** Captions that differ from the usual ones. */
  captions: [] as Field[],
  /** "length", "width", "height", "weight"; a new line starts from `usual`. */
  sizes: [] as Field[],
  usual: {} as Partial<Record<"length" | "width" | "height" | "weight", string>>,
  /** "长*宽" */
  formula: "",
  formulaGives: "num" as "num" | "price",
  /** "size1" to "size10", which add up to the quantity. */
  garments: [] as Field[],
  /** Fields of its own that a kind of bill has: module → fields. */
  custom: {} as Partial<Record<string, Field[]>>,
  /** Codes of the bills that also count in the largest unit. */
  nums_f: [] as string[],
};
type LineSettings = typeof defaults;

const STORED = "line_settings";

export function lineSettings(db: Db): LineSettings {
  const stored = db.get<{ info: string }>("SELECT info FROM company WHERE name = ?", STORED);
  return { ...defaults, ...(JSON.parse(stored?.info ?? "{}") as Partial<LineSettings>) };
}

export const saveLineSettings = (db: Db, changes: Partial<LineSettings>) =>
  db.run(
    "INSERT OR REPLACE INTO company (name, info) VALUES (?, ?)",
    STORED,
    JSON.stringify({ ...lineSettings(db), ...changes }),
  );

/** The fields with what the saved line holds in them. */
function filled({ db, fields }: Call, wanted: Field[]) {
  const line = db.get<{ posted: string }>(
    "SELECT posted FROM bill_line WHERE id = ? AND bill = ?",
    idOf(fields, "infoId"),
    idOf(fields, "classId"),
  );
  const values = JSON.parse(line?.posted ?? "{}") as Partial<Record<string, string | number>>;
  return wanted.map((field) => ({ ...field, val: values[field.name] ?? "" }));
}

const has = (fields: Field[]) => Number(fields.length > 0);

export function sizeStatus(call: Call): LineFields {
  const { captions, sizes, usual, formula, formulaGives, garments } = lineSettings(call.db);
  const common = { fieldCfg: captions, enable_nums1: Number(isOn(readSettings(call.db).enable_nums1)) };
  if (call.fields.module === "db") return common;
  return {
    ...common,
    lenWHas: has(sizes),
    is_lenW: has(sizes),
    lenWList: filled(call, sizes),
    khHas: has(garments),
    is_fz: has(garments),
    khList: filled(call, garments),
    formula,
    lenW_to: formulaGives,
    length_def: usual.length ?? "",
    width_def: usual.width ?? "",
    height_def: usual.height ?? "",
    weight_def: usual.weight ?? "",
  };
}

/** For the modules of sales, purchases and their orders. */
export const dataStatus = {
  getDataStatus: {
    right: "login",
    look(call) {
      const fields = lineSettings(call.db).custom[call.module] ?? [];
      return { info: { has: has(fields), list: filled(call, fields) } };
    },
  },
} satisfies Module;

export const mainFieldStatus = {
  isMainFieldOpen: {
    right: "login",
    look: ({ db, fields }) => ({
      info: { flag: Number(fields.field === "nums_f" && lineSettings(db).nums_f.includes(fields.type ?? "")) },
    }),
  },
} satisfies Module;
