import { computed, inject, onBeforeUnmount, ref, type ComputedRef, type InjectionKey, type Ref } from "vue";
import { afterFrame } from "../frame";
import type { Query } from "./address";
import { stack, type Entry, type Hook } from "./stack";

export const ENTRY: InjectionKey<Entry> = Symbol("screen");

export function useScreen(): Entry {
  const entry = inject(ENTRY);
  if (!entry) throw new Error("outside a screen");
  return entry;
}

/** What the screen was opened with; all values are texts. */
export const useQuery = (): Query => useScreen().query;

/** Gives what ends it. */
function listen({ hooks }: Entry, name: Hook, call: () => unknown): () => void {
  const calls = hooks.get(name) ?? new Set();
  hooks.set(name, calls.add(call));
  return () => void calls.delete(call);
}

const hook = (name: Hook) => (call: () => unknown) => {
  const end = listen(useScreen(), name, call);
  // A part may go before its screen; the unload of the screen itself still has to be heard.
  if (name !== "unload") onBeforeUnmount(end);
};
export const onShow = hook("show");
export const onHide = hook("hide");
export const onUnload = hook("unload");
/** The phone was taken in hand again, or a new day has begun: heard by every open screen, also below others. */
export const onWake = hook("wake");
export const onPullDown = hook("pullDown");
export const onReachBottom = hook("reachBottom");
/** Answer true when Back has been dealt with: the screen then stays. */
export const onBack = hook("back");

/** Back does not leave this screen, and calls `instead`, until the function that this gives is called. */
export const holdScreen = (screen: Entry, instead: () => void): (() => void) =>
  listen(screen, "back", () => {
    instead();
    return true;
  });

/** A computed value that is also read anew at each show: storage tells nobody when rights or settings change. */
export function readAtShow<T>(read: () => T): ComputedRef<T> {
  const shows = ref(0);
  onShow(() => {
    shows.value++;
  });
  return computed(() => {
    void shows.value;
    return read();
  });
}

/** Whenever somebody looks at this screen anew: it is shown, or is on top when the phone wakes. */
export function onLook(call: () => unknown) {
  const screen = useScreen();
  onShow(call);
  onWake(() => {
    if (stack.top() === screen) call();
  });
}

/** Figures that others change, too: loaded at each look and by a pull; the old ones stay until the new ones are there. */
export function keepFresh(load: () => unknown) {
  onLook(() => afterFrame(load));
  onPullDown(load);
}

/** Whether a drawer or panel is open. Back closes it before it leaves the screen. */
export function usePopup(close?: () => void): Ref<boolean> {
  const open = ref(false);
  onBack(() => {
    if (!open.value) return false;
    open.value = false;
    close?.();
    return true;
  });
  return open;
}

/**
 * A delayed step belongs to the screen that is on top now, and is dropped once that one is left.
 * After a wait for the server another one may be on top: then name the screen.
 */
export function whileHere(delay: number, step: () => void, here = stack.top()) {
  setTimeout(() => {
    if (stack.top() === here) step();
  }, delay);
}

/** A delayed step that must not be lost: while another screen stands on top, it waits until this one is shown again. */
export function onceHere(delay: number, step: () => void, here: Entry) {
  setTimeout(() => {
    if (stack.top() === here) return step();
    const end = listen(here, "show", () => {
      end();
      step();
    });
  }, delay);
}
