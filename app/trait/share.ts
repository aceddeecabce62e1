import { cfgRequest, miniProgramConfig, shareConfig } from "@/config/app";
import { share, type ShareRequest } from "@/platform/share";
import { toLink, type Entry, type QueryValues } from "@/platform/screens";
import { _err, _suc } from "./feedback";

const chat = { provider: "weixin", scene: "WXSceneSession" } as const;

/** A phone gives its sheet and its clipboard only within a tap: nothing may be waited for before. */
async function send(request: ShareRequest) {
  try {
    if ((await share(request)) === "copied") _suc("链接已复制，可粘贴发送");
  } catch (error) {
    console.error(error);
    _err("未能分享，请再点一次");
  }
}

export const wx = (title: string, summary: string, href: string) =>
  send({ ...chat, type: 0, href, title, summary, imageUrl: shareConfig.shareImage });

export const wxImg = (picture: Blob) => send({ ...chat, type: 2, picture });

/** A card that opens a page of the mini program; where there is none, `webUrl` opens in its place. */
export const wxMini = (title: string, path: string, webUrl = "", imageUrl = "") =>
  send({
    ...chat,
    type: 5,
    title,
    miniProgram: { id: miniProgramConfig.id, path, type: 0, webUrl },
    ...(imageUrl && { imageUrl }),
  });

/** For callers that tell iPhones apart: a card travels as its link there, too, so no cover is fetched first. */
export const iosToMini = (_screen: Entry, title: string, imageUrl: string, path: string, webUrl: string) =>
  wxMini(title, path, webUrl, imageUrl);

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

export const sendCard = ({ title, path, imageUrl }: Card) =>
  wxMini(title, path, `${cfgRequest.shareDomain}/#/${path}`, imageUrl);

/** Whether this runs inside the messaging app's own browser. */
export const isWxGzh = () => false;
