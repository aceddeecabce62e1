import { Refusal } from "../refusal";
import type { Fields } from "./call";

/** A text of the call, "" when it was not sent. */
export function textOf(fields: Fields, name: string, { most = 200, label = "内容" } = {}): string {
  const text = fields[name] ?? "";
  if (text.length > most) throw new Refusal(`${label}不能超过${most}个字`);
  return text;
}

/** A record's id; null for "", 0 and whatever is none. */
export function idOf(fields: Fields, name = "id"): number | null {
  const text = fields[name] ?? "";
  return /^[1-9]\d{0,14}$/.test(text) ? Number(text) : null;
}

/** A list or record that travels as JSON text. */
export function jsonOf<T>(fields: Fields, name: string, otherwise: T): T {
  const text = fields[name];
  if (!text) return otherwise;
  try {
    const value = JSON.parse(text) as T;
    const isWhole = !Array.isArray(value) || !value.includes(null);
    if (Array.isArray(value) === Array.isArray(otherwise) && typeof value === "object" && value && isWhole)
      return value;
  } catch {
    // refused below
  }
  throw new Refusal("提交的数据格式不正确");
}

/** "YYYY-MM-DD", perhaps with a time; 31 February is none. */
export function isTime(text: string): boolean {
  if (!/^\d{4}-\d\d-\d\d( \d\d:\d\d(:\d\d)?)?$/.test(text)) return false;
  const date = new Date(`${text.slice(0, 10)}T${text.slice(11) || "00:00"}Z`);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(text.slice(0, 10));
}

/** "YYYY-MM-DD HH:mm:ss" on the server's clock. */
export function now(date = new Date()): string {
  const two = (value: number) => String(value).padStart(2, "0");
  const day = [date.getFullYear(), two(date.getMonth() + 1), two(date.getDate())].join("-");
  return `${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].map(two).join(":")}`;
}
