import { getStorageSync, removeStorageSync, setStorageSync } from "@/trait";

/** How a user has arranged the home page of this phone. */
const arranged = ["app_model", "funList", "module_dbsx", "module_sjgl"];

/** The home page of who was signed in before is put aside until he comes back. */
export function takeOwnHome(user: string) {
  const former = String(getStorageSync("homeOf") || user);
  setStorageSync("homeOf", user);
  if (former === user) return;
  const homes = getStorageSync<Record<string, Record<string, unknown>>>("homes") || {};
  homes[former] = Object.fromEntries(arranged.map((key) => [key, getStorageSync(key)]));
  setStorageSync("homes", homes);
  for (const key of arranged) {
    const own = homes[user]?.[key];
    if (own) setStorageSync(key, own);
    else removeStorageSync(key);
  }
}
