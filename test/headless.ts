import { createRenderer, ref } from "vue";
import type { Login } from "../contract/replies/logins";
import type { Address } from "../app/config/pages";
import { cfgRequest } from "../app/config/app";
import { ENTRY } from "../app/platform/screens/hooks";
import { fire, stack, type Entry } from "../app/platform/screens/stack";
import { allAnswered } from "../app/trait/openQuestions";
import { setStorageSync } from "../app/trait/storage";
import { PASSWORD, type startServer } from "./server";

const nothing = () => null;
/** Runs all that a component does, and draws none of it. */
const { createApp } = createRenderer<object | null, object>({
  createElement: () => ({}),
  createText: () => ({}),
  createComment: () => ({}),
  insert: nothing,
  remove: nothing,
  patchProp: nothing,
  setText: nothing,
  setElementText: nothing,
  parentNode: nothing,
  nextSibling: nothing,
});

globalThis.requestAnimationFrame ??= (step) => Number(setTimeout(step, 0, 0));

let lastId = 0;
const close = new Map<Entry, () => void>();

function closeTop() {
  const left = stack.top()!;
  stack.view.screens = stack.view.screens.slice(0, -1);
  fire(left, "unload");
  close.get(left)!();
  close.delete(left);
  fire(stack.top(), "show");
}
stack.back = async (count = 1) => {
  for (let each = 0; each < count; each++) closeTop();
};

/** Signs a phone without a browser in: the rules of its screens work in this process. */
export async function signIn({ address, keys, call }: Awaited<ReturnType<typeof startServer>>, username = "demo") {
  cfgRequest.domain = `${address}/api`;
  globalThis.SERVER_CONFIG = keys;
  const { info } = await call("/login/does", { username, password: PASSWORD });
  const { token, userType, userId, userName } = info as Login;
  for (const [key, value] of Object.entries({ token, userType, userId, userName })) setStorageSync(key, value);
  return token;
}

/**
 * Puts a screen above the one that is open; `build` gives what takes it away again. After a reload on the spot it has the
 * id that it had before.
 */
export function putOnTop(
  address: Address,
  query: Record<string, string>,
  build: (entry: Entry) => () => void,
  idBefore?: number,
): Entry {
  const opener = stack.top()?.id;
  const entry: Entry = {
    id: idBefore ?? ++lastId,
    opener,
    address,
    query,
    screen: {},
    hooks: new Map(),
    isRestored: idBefore !== undefined,
    isRefused: ref(false),
  };
  stack.view.screens = [...stack.view.screens, entry];
  close.set(entry, build(entry));
  fire(entry, "show");
  return entry;
}

/** Opens what a screen is made of; `use` is its setup. */
export function openScreen<T>(address: Address, query: Record<string, string>, use: () => T) {
  let parts!: T;
  const app = createApp({
    setup() {
      parts = use();
      return nothing;
    },
  });
  const entry = putOnTop(address, query, (own) => {
    app.provide(ENTRY, own);
    app.mount({});
    return () => app.unmount();
  });
  return { parts, settled: () => allAnswered(entry) };
}
