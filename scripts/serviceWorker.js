// Keeps every package of the running version on the phone. The build names them and the version in KEPT.
/* global KEPT */
const kept = `app-${KEPT.version}`;
const PATIENCE = 3000;

self.addEventListener("install", (event) => {
  event.waitUntil(caches.open(kept).then((cache) => cache.addAll(["/", ...KEPT.files])));
});

// Once no page of the version before is open any more.
self.addEventListener("activate", (event) => {
  const clear = async () => {
    const names = await caches.keys();
    await Promise.all(names.filter((name) => name !== kept).map((name) => caches.delete(name)));
  };
  event.waitUntil(clear());
});

/** Where all files lie that this first page names; none while its version is still on its way. */
async function storeOf(page) {
  const files = page.match(/\/assets\/[\w.-]+/g) ?? [];
  for (const name of await caches.keys()) {
    const cache = await caches.open(name);
    const held = new Set((await cache.keys()).map(({ url }) => new URL(url).pathname));
    if (files.length && files.every((file) => held.has(file))) return cache;
  }
  return undefined;
}

/** The server's first page, once its version is whole on this phone. It is kept anew, as it may bring other keys. */
async function current(reply) {
  const cache = reply.ok && (await storeOf(await reply.clone().text()));
  if (!cache) return undefined;
  await cache.put("/", reply.clone());
  return reply;
}

/** The first page says which version starts, so the server is asked first. Without its answer, or its files, the kept one starts. */
async function start(request) {
  const reply = fetch(request);
  const late = new Promise((done) => setTimeout(done, PATIENCE));
  const first = await Promise.race([reply.then(current).catch(() => undefined), late]);
  return first ?? (await caches.match("/")) ?? reply;
}

self.addEventListener("fetch", (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== "GET" || origin !== location.origin) return;
  if (request.mode === "navigate" && pathname === "/") event.respondWith(start(request));
  else if (KEPT.files.includes(pathname) || pathname.startsWith("/assets/")) {
    event.respondWith(caches.match(request).then((found) => found ?? fetch(request)));
  }
});
