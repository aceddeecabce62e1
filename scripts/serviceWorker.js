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

/** Whether the phone has all files that this first page names. */
async function isWhole(cache, page) {
  const files = (await page.text()).match(/\/assets\/[\w.-]+/g) ?? [];
  const held = new Set((await cache.keys()).map(({ url }) => new URL(url).pathname));
  return files.length > 0 && files.every((file) => held.has(file));
}

/** The versions on this phone, the last one first: until the application is closed, the one before stays, too. */
async function versions() {
  const names = await caches.keys();
  return Promise.all(names.reverse().map((name) => caches.open(name)));
}

/** The server's first page, once its version is whole on this phone. It is kept anew, as it may bring other keys. */
async function current(reply) {
  if (!reply.ok) return undefined;
  for (const cache of await versions()) {
    if (!(await isWhole(cache, reply.clone()))) continue;
    await cache.put("/", reply.clone());
    return reply;
  }
  return undefined;
}

async function lastWhole() {
  for (const cache of await versions()) {
    const page = await cache.match("/");
    if (page && (await isWhole(cache, page.clone()))) return page;
  }
  return undefined;
}

/** The first page says which version starts, so the server is asked first. Without its answer, or its files, the kept one starts. */
async function start(request) {
  const reply = fetch(request);
  const late = new Promise((done) => setTimeout(done, PATIENCE));
  const first = await Promise.race([reply.then(current).catch(() => undefined), late]);
  return first ?? (await lastWhole()) ?? reply;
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
