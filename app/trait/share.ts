import { cfgRequest, miniProgramConfig, shareConfig } from "@/config/app";
import { photograph } from "@/platform/pictures";
import { runtime } from "@/platform/runtime";
import { share, type ShareRequest } from "@/platform/share";
import { stack, toLink, type Entry, type QueryValues } from "@/platform/screens";
import { downFile } from "./download";
import { _err, _hideLoading, _loading, _suc } from "./feedback";

const chat = { provider: "weixin", scene: "WXSceneSession" } as const;

/** A phone gives its sheet and its clipboard only shortly after a tap: a slow picture may have come between. */
async function send(request: ShareRequest, done?: () => void) {
  try {
    const shared = await share(request);
    if (shared === "copied") _suc("链接已复制，可粘贴发送");
    if (shared !== "left") done?.();
  } catch (error) {
    console.error(error);
    _err("未能分享，请再点一次");
  }
}

export const wx = (title: string, summary: string, href: string) =>
  send({ ...chat, type: 0, href, title, summary, imageUrl: shareConfig.shareImage });

export const wxImg = (imageUrl: string, done?: () => void) => send({ ...chat, type: 2, imageUrl }, done);

/** A card that opens a page of the mini program; where there is none, `webUrl` opens in its place. */
export const wxMini = (title: string, path: string, webUrl = "", imageUrl = "") =>
  send({
    ...chat,
    type: 5,
    title,
    miniProgram: { id: miniProgramConfig.id, path, type: 0, webUrl },
    ...(imageUrl && { imageUrl }),
  });

const failed = (code: string) => _err(`图片加载失败请稍后重试:${code}`, 1000);

/** iPhones take only a cover that lies on the phone. */
export async function iosToMini(_screen: Entry, title: string, imageUrl: string, path: string, webUrl: string) {
  _loading("处理中");
  const cover = await downFile(imageUrl);
  if (!cover) return failed("code001");
  const photo = await photograph(cover);
  if (!photo) return failed("code003");
  const file = URL.createObjectURL(photo);
  await wxMini(title, path, webUrl, file);
  URL.revokeObjectURL(file);
  _hideLoading();
}

/** What the receiver sees in the chat, and the page that it opens. */
export interface Card {
  title: string;
  /** As an address of the application, without the first "/". */
  path: string;
  imageUrl: string;
}

/** The picture of a card; the server draws it from these words alone. */
export const cardPicture = (module: string, words: QueryValues) =>
  toLink(`${cfgRequest.domain.replace("/api", "")}/index/shares_img/index`, { module, ...words });

export async function sendCard({ title, path, imageUrl }: Card) {
  const webUrl = `${cfgRequest.shareDomain}/#/${path}`;
  const screen = stack.top();
  if (screen && runtime.platformName() === "ios") return iosToMini(screen, title, imageUrl, path, webUrl);
  return wxMini(title, path, webUrl, imageUrl);
}

/** Whether this runs inside the messaging app's own browser. */
export const isWxGzh = () => false;
