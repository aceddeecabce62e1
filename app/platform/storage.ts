/** The phone's key-value store. Where there is none (tests, a browser that forbids it) the values live in memory. */
const memory = new Map<string, string>();

function store(): Pick<Storage, "getItem" | "setItem" | "removeItem"> {
  try {
    if (globalThis.localStorage) return globalThis.localStorage;
  } catch {
    // forbidden by the browser
  }
  return {
    getItem: (key) => memory.get(key) ?? null,
    setItem: (key, value) => void memory.set(key, value),
    removeItem: (key) => void memory.delete(key),
  };
}

export function readValue(key: string): unknown {
  const text = store().getItem(key);
  return text === null ? undefined : JSON.parse(text);
}

export function writeValue(key: string, value: unknown) {
  const text = JSON.stringify(value);
  if (text === undefined) throw new TypeError("not storable");
  store().setItem(key, text);
}

export function storedKeys(): string[] {
  try {
    if (globalThis.localStorage) return Object.keys(globalThis.localStorage);
  } catch {
    // forbidden by the browser
  }
  return [...memory.keys()];
}

export const removeValue = (key: string) => store().removeItem(key);
