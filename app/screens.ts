import type { Component } from "vue";
import type { Address } from "@/config/pages";

/** A small first letter is a screen, a capital one a part beside it. */
const files = import.meta.glob<{ default: Component }>("./pages*/**/[a-z]*.vue");

export async function loadScreen(address: Address): Promise<Component> {
  const load = files[`.${address}.vue`] ?? (() => import("@/components/unbuilt-screen/UnbuiltScreen.vue"));
  return (await load()).default;
}
