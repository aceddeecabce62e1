import { name, version } from "../../package.json";
import { readDevice } from "./device";

/** What runs the application. In a browser its resources come from the server anew with each start. */
export const runtime = {
  appid: name,
  version,
  /** "android", "ios", or the name of a computer's system. */
  platformName: () => readDevice().system.split(" ")[0]!.toLowerCase(),
  resourceVersion: () => Promise.resolve(version),
  /** false when the package is refused: here none can be newer than what the server has just sent. */
  install: (_resources: Blob) => Promise.resolve(false),
  restart: () => location.reload(),
  openInBrowser: (link: string) => void window.open(link, "_blank", "noopener"),
};

/** What the window is called, where there is one. */
export function nameWindow(title: string) {
  if (globalThis.document) document.title = title;
}
