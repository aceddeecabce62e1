import { proxyRefs, ref, shallowRef, type ShallowUnwrapRef } from "vue";
import { getInfo, type Params } from "@/trait/request";

function detailParts<Info>(path: string, params: Params) {
  const info = shallowRef<Info>();
  const failed = ref(false);
  async function load() {
    failed.value = false;
    const found = (await getInfo<Info>(path, params))?.info;
    if (found) info.value = found;
    else failed.value = !info.value;
  }
  void load();
  return { info, failed, load };
}
export type Detail<Info> = ShallowUnwrapRef<ReturnType<typeof detailParts<Info>>>;

/** Asks once, and again at every pull-down; figures that stand there stay until new ones arrive. */
export const useDetail = <Info>(path: string, params: Params): Detail<Info> =>
  proxyRefs(detailParts<Info>(path, params));
