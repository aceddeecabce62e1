import { shallowRef, type ShallowRef } from "vue";
import { onShow } from "@/platform/screens";
import { getSysCfg } from "./lookups";
import { storedSysCfg, type SysCfg } from "./sysCfg";

/** For screens that stay open below others: what the configuration says at every show, and once it has been fetched. */
export function followSysCfg<T>(read: (sysCfg: SysCfg) => T): ShallowRef<T> {
  const readNow = () => read(storedSysCfg() ?? {});
  const value = shallowRef(readNow());
  const take = () => {
    value.value = readNow();
  };
  onShow(take);
  void getSysCfg().then(take);
  return value;
}

/** All of it, as the phone remembers it and as it is after each `refresh`. */
export function useSysCfg() {
  const sysCfg = shallowRef<SysCfg>(storedSysCfg() ?? {});
  const refresh = async () => {
    sysCfg.value = (await getSysCfg()) ?? sysCfg.value;
  };
  return { sysCfg, refresh };
}
