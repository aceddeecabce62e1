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
