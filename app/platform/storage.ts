/** A store of the browser. Where there is none (tests, a browser that forbids it) the values live in memory. */
function createStore(name: "localStorage" | "sessionStorage") {
  const memory = new Map<string, string>();
  const inMemory: Pick<Storage, "getItem" | "setItem" | "removeItem"> = {
    getItem: (key) => memory.get(key) ?? null,
    setItem: (key, value) => void memory.set(key, value),
    removeItem: (key) => void memory.delete(key),
  };

  function ofBrowser(): Storage | undefined {
    try {
      return globalThis[name];
    } catch {
      return undefined; // forbidden by the browser
    }
  }
  const store = () => ofBrowser() ?? inMemory;

  return {
    read(key: string): unknown {
      const text = store().getItem(key);
      return text === null ? undefined : JSON.parse(text);
    },
    write(key: string, value: unknown) {
      const text = JSON.stringify(value);
      if (text === undefined) throw new TypeError("not storable");
      store().setItem(key, text);
    },
    remove: (key: string) => store().removeItem(key),
    keys: () => Object.keys(ofBrowser() ?? Object.fromEntries(memory)),
  };
}

/** What the phone remembers, for all tabs. */
export const {
  read: readValue,
  write: writeValue,
  remove: removeValue,
  keys: storedKeys,
} = createStore("localStorage");

/** What only this tab knows. It outlives a reload and goes when the tab is closed. */
export const tabStore = createStore("sessionStorage");
