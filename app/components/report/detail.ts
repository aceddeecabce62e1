import type { Replies } from "@contract/replies";
import { proxyRefs, ref, shallowRef } from "vue";
import { getInfo, type Params } from "@/trait/request";

export interface Detail<Info> {
  info: Info | undefined;
  failed: boolean;
  load: () => Promise<void>;
}

/** Asks once, and again at every pull-down; figures that stand there stay until new ones arrive. */
export function useDetail<Path extends keyof Replies>(path: Path, params: Params): Detail<Replies[Path]> {
  const info = shallowRef<Replies[Path]>();
  const failed = ref(false);
  async function load() {
    failed.value = false;
    const found = (await getInfo(path, params))?.info;
    if (found) info.value = found;
    else failed.value = !info.value;
  }
  void load();
  return proxyRefs({ info, failed, load });
}
