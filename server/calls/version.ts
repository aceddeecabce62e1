import { createHash } from "node:crypto";
import { Refusal } from "../refusal";
import type { Fields } from "./call";

/** Changes with the state that it is made from. */
export const versionOf = (state: unknown) =>
  createHash("sha256").update(JSON.stringify(state)).digest("base64url").slice(0, 16);

/** An older screen must not bring back what was changed since. Posted again after a lost reply, it changes nothing. */
export function demandFresh({ version }: Fields, before: unknown, after: unknown) {
  const now = versionOf(before);
  if (version && version !== now && versionOf(after) !== now) throw new Refusal("资料已被他人修改，请重新打开");
}

/** Of a form that was loaded without its prices: they stand there as 0.00, and must never be stored so. */
export const withoutPrices = (version: number) => -version;

/** Whether a form was loaded, with or without its prices, as the record still is. */
export const isNewest = ({ version }: Fields, now: number) => !version || Math.abs(Number(version)) === now;

/** Saves a form only over what it was loaded from. Who opened it without its prices may have got the right since. */
export function demandNewest(fields: Fields, now: number) {
  if (!isNewest(fields, now)) throw new Refusal("资料已被他人修改，请重新打开");
  if (Number(fields.version) < 0) throw new Refusal("打开时价格未显示，请重新打开");
}
