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

/** Reads a value that another screen handed over, and removes it: it is used once. */
export function takeStorageSync<T>(key: string): T | false {
  const value = getStorageSync<T>(key);
  if (value !== false) removeStorageSync(key);
  return value;
}

export const getToken = () => String(getStorageSync("token") || "");
