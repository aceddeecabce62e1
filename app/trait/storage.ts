import { readValue, removeValue, writeValue } from "@/platform/storage";

/** false stands for "nothing": a missing key, "", 0, false, null, and a store that cannot be read. */
export function getStorageSync<T = unknown>(key: string): T | false {
  try {
    return (readValue(key) as T) || false;
  } catch {
    return false;
  }
}

export function setStorageSync(key: string, value: unknown): boolean {
  try {
    writeValue(key, value);
    return true;
  } catch {
    return false;
  }
}

export function removeStorageSync(key: string): boolean {
  try {
    removeValue(key);
    return true;
  } catch {
    return false;
  }
}

export const getToken = () => String(getStorageSync("token") || "");
