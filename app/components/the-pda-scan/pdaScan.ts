import { onBeforeUnmount } from "vue";
import { receiveBroadcasts } from "@/platform/broadcast";
import { isAndroid } from "@/platform/device";
import { onHide, onShow, onUnload } from "@/platform/screens";
import { getStorageSync } from "@/trait/storage";

/** How the handheld scanner tells its codes; undefined while it is switched off or not fully described. */
export function readPdaCfg(): { action: string; label: string } | undefined {
  const action = String(getStorageSync("pdaAction") || "");
  const label = String(getStorageSync("pdaLabel") || "");
  return getStorageSync("pdaOpen") === "true" && action && label ? { action, label } : undefined;
}

/** Codes of a handheld scanner, for the screen that calls this and only while it is on top. */
export function usePdaScan(onCode: (code: string) => void) {
  let cfg: ReturnType<typeof readPdaCfg>;
  let leave: (() => void) | undefined;

  const initScan = () => {
    cfg = isAndroid() ? readPdaCfg() : undefined;
  };
  function stopScan() {
    leave?.();
    leave = undefined;
  }
  function startScan() {
    stopScan();
    if (!cfg) return;
    const { action, label } = cfg;
    leave = receiveBroadcasts(action, (extras) => onCode(extras[label] ?? ""));
  }

  initScan();
  onShow(startScan);
  onHide(stopScan);
  onUnload(stopScan);
  onBeforeUnmount(stopScan);
  return { initScan, startScan, stopScan };
}
