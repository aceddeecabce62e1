import type { Replies } from "@contract/replies";
import { drawn } from "@/platform/frame";
import { isOwner, storeRights } from "../../auth";
import { _err } from "../../feedback";
import { rememberAll } from "../../lastKnown";
import { getInfo, postByToken } from "../../request";
import { getStorageSync, getToken } from "../../storage";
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
  storeRights(rootList);
  return true;
}

let asked = 0;
/** Brings what was given and taken since the login. Nobody waits for it, and without an answer the rights stay. */
export async function renewRights() {
  if (!hasRights() || isOwner()) return;
  await drawn();
  const turn = ++asked;
  const token = getToken();
  const reply = await getInfo("/app/getRoot", {}, { isQuiet: true });
  // Meanwhile he may have signed out, or somebody else in.
  const isLate = turn !== asked || token !== getToken();
  if (reply && !isLate) storeRights(reply.info.rootList);
}
