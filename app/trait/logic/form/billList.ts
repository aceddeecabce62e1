import { billKinds, isBillKind, type BillKind } from "@contract/bills";
import { billScreen } from "@/config/billScreens";
import { cfgUiFeedback } from "@/config/feedback";
import { mayDo } from "../../auth";
import { _cfm, _err, _errRoot, _suc } from "../../feedback";
import { jump } from "../../navigation";
import { postByToken } from "../../request";
import { agreement, cfmLinked, isLinked } from "./save";

type Id = string | number;

/** The folder of that bill's screens, for rows that name the kind of their bill. */
export const _getPageStartByModule = (pageModule: string) =>
  isBillKind(pageModule) ? `/${billKinds[pageModule].pkg}/` : "/pages/";

/** For rows whose list has asked for the right already. */
export const openBill = (kind: BillKind, id: Id) => jump("nt", billScreen(kind), { id });

export const openByNumber = (kind: BillKind, number: string) => jump("nt", billScreen(kind), { number });

export function toAddCommon(kind: BillKind) {
  if (mayDo(kind, "add")) jump("nt", billScreen(kind));
  else _errRoot();
}

export function toEditCommon(kind: BillKind, id: Id) {
  if (mayDo(kind, "form")) openBill(kind, id);
  else _errRoot();
}

async function del(kind: BillKind, id: Id, onLost: () => unknown, agreed = ""): Promise<boolean> {
  const path = `/${billKinds[kind].serverModule}/del`;
  const { ok, message, reply, isLost } = await postByToken(path, { idStr: id, ...agreement(agreed) });
  if (ok) _suc(message);
  else if (isLinked(message)) {
    const sure = await cfmLinked(message, (linked) => `确定连同${linked}一并删除`);
    return sure && del(kind, id, onLost, message);
  } else _err(message);
  if (isLost) void onLost();
  return ok || reply?.code === "doneBefore";
}

/**
 * Asks, and asks again when money bills have settled it; true once the bill is gone. After a lost reply `onLost` finds
 * out.
 */
export async function delCommon(kind: BillKind, id: Id, onLost: () => unknown): Promise<boolean> {
  if (!mayDo(kind, "del")) {
    _errRoot();
    return false;
  }
  return (await _cfm(cfgUiFeedback.delCfmContentDefault)) && del(kind, id, onLost);
}
