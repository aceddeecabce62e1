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

/** The first page says which version starts, so the server is asked first; without one the kept version starts. */
async function start(request) {
  const fresh = fetch(request).then(async (reply) => {
    if (reply.ok) await (await caches.open(kept)).put("/", reply.clone());
    return reply;
  });
  const late = new Promise((done) => setTimeout(done, PATIENCE)).then(() => caches.match("/"));
  const first = await Promise.race([fresh.catch(() => undefined), late]);
  return first ?? (await caches.match("/")) ?? fresh;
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
