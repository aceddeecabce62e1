import { existsSync, readdirSync } from "node:fs";

const libraries = "/usr/lib";
/** It lies in a folder that is named after the processor. */
export const browser =
  existsSync(libraries) &&
  readdirSync(libraries)
    .map((folder) => `${libraries}/${folder}/webkit2gtk-4.1/MiniBrowser`)
    .find((file) => existsSync(file));
export const driver = "/usr/bin/WebKitWebDriver";
export const display = "/usr/bin/Xvfb";
/** Without Chinese letters each browser draws boxes of a size of its own. */
export const font = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";
