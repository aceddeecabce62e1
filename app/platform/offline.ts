/** Lets the application open without a network from its next start on. Only over https, and not while it is developed. */
export function keepOffline() {
  if (!import.meta.env.PROD || !("serviceWorker" in navigator)) return;
  addEventListener("load", () => void navigator.serviceWorker.register("/sw.js").catch(console.warn), { once: true });
}
