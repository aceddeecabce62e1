/**
 * Keeps a password so that only this application on this device can read it: encrypted with a key that cannot be
 * taken out of the browser. A page over plain http has no such keys; there it is remembered until the page is closed.
 */
const memory = new Map<string, string>();
const safe = () => !!globalThis.crypto?.subtle && !!globalThis.indexedDB;

interface Sealed {
  key: CryptoKey;
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

function open(): Promise<IDBDatabase> {
  return new Promise((done, fail) => {
    const request = indexedDB.open("secrets", 1);
    request.onupgradeneeded = () => request.result.createObjectStore("sealed");
    request.onsuccess = () => done(request.result);
    request.onerror = () => fail(request.error);
  });
}

async function inStore<T>(mode: IDBTransactionMode, use: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const db = await open();
  try {
    return await new Promise((done, fail) => {
      const request = use(db.transaction("sealed", mode).objectStore("sealed"));
      request.onsuccess = () => done(request.result);
      request.onerror = () => fail(request.error);
    });
  } finally {
    db.close();
  }
}

export async function keepSecret(name: string, text: string) {
  if (!safe()) return void memory.set(name, text);
  const key = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, ["encrypt", "decrypt"]);
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const data = await crypto.subtle.encrypt({ name: "AES-GCM", iv }, key, new TextEncoder().encode(text));
  await inStore("readwrite", (store) => store.put({ key, iv, data } satisfies Sealed, name));
}

export async function readSecret(name: string): Promise<string> {
  if (!safe()) return memory.get(name) ?? "";
  const sealed = await inStore<Sealed | undefined>("readonly", (store) => store.get(name));
  if (!sealed) return "";
  return new TextDecoder().decode(
    await crypto.subtle.decrypt({ name: "AES-GCM", iv: sealed.iv }, sealed.key, sealed.data),
  );
}

export async function dropSecret(name: string) {
  memory.delete(name);
  if (safe()) await inStore("readwrite", (store) => store.delete(name));
}
