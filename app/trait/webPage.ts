/*
 * Opens a web page in the application's webview screen, under a link built from base, path and
 * parameters.
 */
import { cfgRequest } from "@/config/app";
import { jump } from "./navigation";
import { getFullLink, type Params } from "./request";

export function toWebWithSign(title: string, path: string, params: Params = {}, base = "") {
  // `host/` and `/page` become `host/page`.
  const address = `${(base || cfgRequest.remoteDomain).replace(/\/$/, "")}/${path.replace(/^\//, "")}`;
  return jump("nt", "/pagesCfg/webview/webview", { title, link: getFullLink(address, params) });
}
