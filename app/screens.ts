import type { Component } from "vue";
import { cfgUiFeedback } from "@/config/feedback";
import type { Address } from "@/config/pages";
import { _cfm, _err } from "./trait/feedback";

/** A small first letter is a screen, a capital one a part beside it. */
const files = import.meta.glob<{ default: Component }>("./pages*/**/[a-z]*.vue");

/** A newer build of the application has other files: then only a fresh start helps. */
async function tellMissing() {
  const isServed = await fetch("/", { method: "HEAD" }).then(
    ({ ok }) => ok,
    () => false,
  );
  if (!isServed) _err(cfgUiFeedback.errNetTips);
  else if (await _cfm("应用已更新，需要重新加载，未保存的内容会丢失")) location.reload();
}

export async function loadScreen(address: Address): Promise<Component | undefined> {
  const load = files[`.${address}.vue`] ?? (() => import("@/components/unbuilt-screen/UnbuiltScreen.vue"));
  try {
    return (await load()).default;
  } catch (error) {
    console.error(error);
    void tellMissing();
    return undefined;
  }
}
