import type { Offer } from "@contract/replies/application";
import { runtime } from "@/platform/runtime";
import { downFile } from "./download";
import { _err, _hideLoading, _loading, _suc } from "./feedback";
import { getInfo } from "./request";

/** What the server offers instead of this version. Without `tips` the person hears of failures only. */
export async function check(tips = true): Promise<Offer | undefined> {
  const { appid, version } = runtime;
  const wgtVersion = await runtime.resourceVersion();
  const asked = { appid, version, wgtVersion, channel: runtime.platformName() };
  const reply = await getInfo("/App/checkUpdate", asked, { loading: tips });
  if (!reply) return undefined;
  if (reply.info.isNeedUpdate === 1) return { type: reply.info.type, info: reply.info.info };
  if (tips) _err("当前为最新版本无需更新");
  return undefined;
}

/** What is encoded already stays as it is. */
const encoded = (link: string) => encodeURI(link).replace(/%25([\dA-F]{2})/gi, "%$1");

/** `progress` hears 0 to 100 while a package is loaded. */
export async function update(type: string, link: string, progress?: (percent: number) => void) {
  if (!link) _err("抱歉升级包解析失败");
  else if (type === "wgt") await wgt(link, progress);
  else runtime.openInBrowser(encoded(link));
}

export async function wgt(link: string, progress?: (percent: number) => void) {
  _loading("更新中");
  const { file: resources } = await downFile(link, progress);
  if (!resources) return _err("更新失败错误码:down-001");
  if (!(await runtime.install(resources))) return _err("更新失败错误码:install-001");
  _hideLoading();
  _suc("重启中");
  setTimeout(runtime.restart, 1000);
}
