import type { Field } from "./field";

const bound = (field: string, label: string, of: "start" | "end"): Field => ({
  field,
  label,
  entry: "date",
  dateCode: "nyrsf",
  bound: of,
  placeholder: `请选择${label}`,
});

/** From when and until when, to the minute. */
export const periodFields = (start = "start_time", end = "end_time"): readonly [Field, Field] => [
  bound(start, "开始时间", "start"),
  bound(end, "结束时间", "end"),
];
