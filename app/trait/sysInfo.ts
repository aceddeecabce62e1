/*
 * Collects details of the application and the device in a reactive record that is handed out at
 * once.
 */
import { reactive } from "vue";
import { readDevice } from "@/platform/device";
import { runtime } from "@/platform/runtime";

const UNKNOWN = "未知";

/** The resource version arrives later, in the same record. */
export function getSysInfo() {
  const { model, system } = readDevice();
  const { appid, version } = runtime;
  const info = reactive({ appid, version, wgtVersion: UNKNOWN, model: model || UNKNOWN, system: system || UNKNOWN });
  void runtime.resourceVersion().then((found) => {
    // Written through the reactive record, so views that show it are updated.
    info.wgtVersion = found;
  });
  return info;
}
