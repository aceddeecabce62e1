import type { Replies } from "@contract/replies";
import { _err } from "../../feedback";
import { rememberAll } from "../../lastKnown";
import { postByToken } from "../../request";
import { getStorageSync, setStorageSync } from "../../storage";
import { getSysCfg } from "./lookups";

/** They come after the login, whose other replies may have been lost. */
export const hasRights = () => getStorageSync("rootList") !== false;

/** Fetches what the user may do, and how the company works; false once he has been told why it did not come. */
export async function fetchRights(): Promise<boolean> {
  const { ok, message, reply } = await postByToken("/app/getRoot");
  if (!ok || !reply) {
    _err(message);
    return false;
  }
  if (!(await getSysCfg())) return false;
  const { rootList, first } = reply.info as Replies["/app/getRoot"];
  if (first) rememberAll(first);
  setStorageSync("rootList", rootList);
  return true;
}
