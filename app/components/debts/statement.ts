import type { Partner } from "@contract/bills";
import type { DebtHead } from "@contract/replies/debts";
import { saveFile } from "@/platform/files";
import { toLink } from "@/platform/screens";
import { downFile } from "@/trait/download";
import { _err, _loading } from "@/trait/feedback";
import { onePaper } from "@/trait/papers";
import { getFullLink, getInfo, type Params } from "@/trait/request";
import { cardPicture, type Card } from "@/trait/share";
import { sides } from "./sides";

/** The head of a statement: its figures, and the codes by which it opens without a login. */
export type StatementHead = Partial<DebtHead>;

/** The card of a statement. The code of its page comes encoded, and goes plain into the address. */
export function statementCard(side: Partner, head: StatementHead, isDzNew: boolean): Card {
  const { pages, names, path } = sides[side];
  const { shareStr = "", endTimeString = "", name = "", arrears = "", increase_arrears = "", re = "", cycleId } = head;
  const isWhole = cycleId === "all";
  return {
    title: "电子对账单",
    path: toLink(pages.quick.slice(1), {
      encodeStr: decodeURIComponent(shareStr),
      isShare: 1,
      ...(isDzNew && { isDzNew: 1 }),
    }),
    imageUrl: cardPicture(path === "/pay_arrears" ? "payArrears" : "receivableArrears", {
      time: endTimeString,
      customer: name,
      arrears,
      increaseArrears: increase_arrears,
      re,
      totalBack: head[names.paid] ?? "",
      beginText: isWhole ? "期初欠款" : "上期结余",
      beginArrears: (isWhole ? head.begin_arrears : head.bef_arrears) ?? "",
    }),
  };
}

/** A shared statement's file goes by its own token, also where somebody is signed in. */
async function viewer(encodeStr: string): Promise<Params | undefined> {
  if (!encodeStr) return {};
  return (await getInfo("/share/getToken", { encodeStr }))?.info;
}

export const exportStatement = (path: string, params: Params, name: string, encodeStr = "") =>
  onePaper(async () => {
    const own = await viewer(encodeStr);
    if (!own) return;
    _loading("下载中");
    const { file, fault } = await downFile(getFullLink(path, { ...params, ...own }));
    if (file) saveFile(file, `对账单-${name}.xlsx`);
    else _err(fault || "文件下载失败请稍后重试");
  });
