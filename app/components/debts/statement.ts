import { cfgRequest } from "@/config/app";
import { saveFile } from "@/platform/files";
import { downFile } from "@/trait/download";
import { _err, _loading } from "@/trait/feedback";
import { getFullLink, getInfo, type Params } from "@/trait/request";

/** The head of a statement: its figures, and the codes by which it opens without a login. */
export type StatementHead = Partial<Record<string, string>>;

export const statementTitle = "电子对账单";

/** The page that a sent statement opens. The code comes encoded, and goes plain into the address. */
export const sharePath = (page: string, { shareStr = "" }: StatementHead, isDzNew: boolean) =>
  `${page.slice(1)}?encodeStr=${decodeURIComponent(shareStr)}&isShare=1${isDzNew ? "&isDzNew=1" : ""}`;

export const shareLink = (path: string) => `${cfgRequest.shareDomain}/#/${path}`;

/** A shared statement's file goes by its own token, also where somebody is signed in. */
async function viewer(encodeStr: string): Promise<Params | undefined> {
  if (!encodeStr) return {};
  return (await getInfo<{ token: string }>("/share/getToken", { encodeStr }))?.info;
}

export async function downloadStatement(path: string, params: Params, name: string, encodeStr = "") {
  const own = await viewer(encodeStr);
  if (!own) return;
  _loading("下载中");
  const file = await downFile(getFullLink(path, { ...params, ...own }));
  if (file) saveFile(file, `对账单-${name}.xlsx`);
  else _err("文件下载失败请稍后重试");
}
