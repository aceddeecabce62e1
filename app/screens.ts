import type { Component } from "vue";
import { cfgUiFeedback } from "@/config/feedback";
import type { Address } from "@/config/pages";
import { _cfm, _err } from "./trait/feedback";

declare global {
  /** The files of each package of screens, by its folder; the build writes them into the page. */
  var PACKAGES: Record<string, string[]> | undefined;
}

/** A small first letter is a screen, a capital one a part beside it. */
const screens = import.meta.glob<{ default: Component }>("./pages*/**/[a-z]*.vue");
const packages = Object.entries(globalThis.PACKAGES ?? {});

/** Only a fresh start helps; the message tells a person why. */
class NeedsStart extends Error {}

const fetched = new Map<string, Promise<void>>();

/** Keeps a file at hand. What failed is asked for again the next time. */
function fetchFile(file: string): Promise<void> {
  const before = fetched.get(file);
  if (before) return before;
  const fetching = fetch(file).then(async (reply) => {
    if (reply.status === 404) throw new NeedsStart("应用已更新");
    if (!reply.ok) throw new Error(`${file}: ${reply.status}`);
    await reply.arrayBuffer();
  });
  fetched.set(file, fetching);
  fetching.catch(() => fetched.delete(file));
  return fetching;
}

/**
 * Files are fetched before they are imported: a browser that failed to import one never asks for it again.
 * That still happens to those that the page itself asks for at its start.
 */
async function load(address: string) {
  const [, files = []] = packages.find(([folder]) => address.startsWith(folder)) ?? [];
  await Promise.all(files.map(fetchFile));
  const screen = await screens[`.${address}.vue`]!().catch((cause) => {
    throw new NeedsStart("页面未加载完整", { cause });
  });
  return screen.default;
}

async function offerReload({ message }: Error) {
  if (await _cfm(`${message}，需要重新加载，未保存的内容会丢失`)) location.reload();
}

export async function loadScreen(address: Address): Promise<Component | undefined> {
  try {
    return await load(address);
  } catch (error) {
    console.error(error);
    if (error instanceof NeedsStart) void offerReload(error);
    else _err(cfgUiFeedback.errNetTips);
    return undefined;
  }
}

const idle = () =>
  new Promise<unknown>((done) =>
    "requestIdleCallback" in window ? requestIdleCallback(done, { timeout: 5000 }) : setTimeout(done, 300),
  );

/** Quietly fetches and compiles every package, so that no first tap waits for one. */
export async function loadAhead() {
  for (const [folder] of packages) {
    const screen = Object.keys(screens).find((file) => file.startsWith(`.${folder}`));
    await idle();
    // A tap on it tries again, and tells.
    if (screen) await load(screen.slice(1, -".vue".length)).catch(() => {});
  }
}
