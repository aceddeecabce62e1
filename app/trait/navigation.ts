import { reactive } from "vue";
import { cfgUiFeedback } from "@/config/feedback";
import type { Address } from "@/config/pages";
import { navigationDelayCfg, type JumpMode } from "@/config/routes";
import { asAddress, onBack, stack, whileHere, type QueryValues } from "@/platform/screens";
import { _cfm } from "./feedback";

export { asAddress };
export type { Address, JumpMode, QueryValues };

const modes: Record<JumpMode, (address: Address, query?: QueryValues) => Promise<void>> = {
  nt: stack.push,
  rt: stack.replace,
  rl: stack.relaunch,
  st: stack.switchTab,
};

/** false when there is nowhere to go: menu entries without a screen carry "" or "none". */
export function jump(mode: JumpMode, address: Address | "" | "none", query?: QueryValues): boolean {
  if (!address || address === "none") return false;
  void modes[mode]?.(address, query);
  return true;
}

export const navigateTo = (address: Address, query?: QueryValues) => jump("nt", address, query);
export const redirectTo = (address: Address, query?: QueryValues) => jump("rt", address, query);
export const reLaunch = (address: Address, query?: QueryValues) => jump("rl", address, query);
export const switchTab = (address: Address) => jump("st", address);

export const navigateBack = (count = 1) => void stack.back(count);
/** As the phone's own Back: what is open on the screen has its say first. */
export const goBack = () => void stack.goBack();
export const navigateBackDelay = (count = 1) => whileHere(navigationDelayCfg.delay, () => navigateBack(count));

/** Back to a screen that lies below; one that does not takes the place of this one. */
export function backTo(address: Address | "none") {
  const trail: readonly string[] = stack.trail();
  const steps = trail.length - 1 - trail.lastIndexOf(address);
  if (steps > 0 && steps < trail.length) navigateBack(steps);
  else jump("rt", address);
}

export async function _cfmBack(isChanged: boolean, question: string = cfgUiFeedback.backCfmContent) {
  if (!isChanged || (await _cfm(question))) navigateBack();
}
/** Whoever goes back while this screen `isChanged` is asked first. */
export function askBeforeBack(isChanged: () => boolean, question?: () => string | undefined) {
  onBack(() => {
    if (!isChanged()) return false;
    void _cfmBack(true, question?.());
    return true;
  });
}

const billFolders = ["pagesSale", "pagesRoom", "pagesFinance", "pagesBase", "pagesOther", "pagesAnalysis"];

/** The folder of the screen on top: bill lists open their editors in their own. */
export function _getPageStart(): string {
  const folder = stack.top()?.address.split("/")[1] ?? "";
  return billFolders.includes(folder) ? `/${folder}/` : "/pages/";
}

/** Positions of tab items that are hidden now. */
export const hiddenTabs = reactive(new Set<number>());
export function setTabBarItem(position: number, visible: boolean) {
  if (visible) hiddenTabs.delete(position);
  else hiddenTabs.add(position);
}
