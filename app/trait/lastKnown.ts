import { getStorageSync, setStorageSync } from "./storage";

/** What the server told this user last time: a form begins with it, so that a late reply moves nothing under the thumb. */
export function lastKnown<T>(name: string) {
  const key = `known:${getStorageSync("userId")}:${name}`;
  return { read: () => getStorageSync<T>(key) || undefined, write: (value: T) => void setStorageSync(key, value) };
}
