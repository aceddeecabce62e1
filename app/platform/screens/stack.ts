import { markRaw, nextTick, ref, shallowReactive, type Component, type Ref } from "vue";
import { home, isAddress, pageSettings, type Address } from "@/config/pages";
import { createTurns } from "../turns";
import { fromLink, toLink, type Query, type QueryValues } from "./address";
import { hearWaking } from "./waking";

export type Hook = "show" | "hide" | "unload" | "wake" | "pullDown" | "reachBottom" | "back";

/** What the browser's history keeps of a screen: built again after a reload, it is still the same one. */
interface Place {
  readonly id: number;
  readonly address: Address;
}

export interface Entry extends Place {
  /** The id of the screen below, from which this one was opened. */
  readonly opener?: number;
  readonly query: Query;
  readonly screen: Component;
  readonly hooks: Map<Hook, Set<() => unknown>>;
  /** Built anew in its old place: the page was loaded again meanwhile. */
  readonly isRestored: boolean;
  /** A save was refused for what its form lacks. */
  readonly isRefused: Ref<boolean>;
}

interface StackOptions {
  /** undefined when the screen cannot be had and the user has been told: then all stays as it is. */
  load: (address: Address) => Promise<Component | undefined>;
  /** Asked before a screen is opened: another address to open alone in its place. */
  instead?: (address: Address) => Address | undefined;
  /** Asked first when a person goes back: true when something lay over all screens, as a question does. */
  closeOverlay?: () => boolean;
  /** The popup, question or sheet that is open in front of all else. */
  frontmost?: () => unknown;
  /** Told when a screen comes to the top. */
  shown?: (entry: Entry) => void;
  /** Told when the phone is taken in hand again, or a new day begins. */
  woken?: () => void;
}

interface HistoryState {
  /** From the lowest screen up to this one; none under the first screen. */
  trail: readonly Place[];
}

/** A screen that is to be built; one without an id is new. */
type Plan = Pick<Entry, "address" | "query" | "opener"> & Partial<Pick<Entry, "id" | "isRestored">>;

/** Beyond either end of the browser's history go() never answers. */
const HISTORY_ANSWER = 500;
/** Browsers wait longer; a person who has seen the next screen takes longer, too. */
export const DOUBLE_TAP = 200;

/** A fault in one screen's code must not stop the stack halfway. */
function tell(call: () => unknown): unknown {
  try {
    return call();
  } catch (error) {
    console.error(error);
    return undefined;
  }
}

/**
 * In the order in which they were set up. Back goes to the newest first, until one has dealt with it: then true.
 * Not awaited: a hook may itself navigate.
 */
export function fire(entry: Entry | undefined, hook: Hook): boolean {
  const calls = [...(entry?.hooks.get(hook) ?? [])];
  if (hook === "back") return calls.reverse().some((call) => tell(call) === true);
  calls.forEach(tell);
  return false;
}

/** The screens up to where the browser's history stands; undefined at an address that was typed into the browser. */
function historyTrail(): HistoryState["trail"] | undefined {
  const state = history.state as Partial<HistoryState> | null;
  return state?.trail;
}

/** Resolves when the signal is aborted, or at once where it was before. */
function untilAborted(signal: AbortSignal): Promise<undefined> {
  return new Promise((done) => {
    if (signal.aborted) done(undefined);
    else signal.addEventListener("abort", () => done(undefined), { once: true });
  });
}

/**
 * The stack is the truth and the browser's history follows it, one history entry a screen.
 * After a reload only the top screen is rebuilt; `below` are those under it, which Back builds again.
 */
function createStack() {
  const view = shallowReactive({ screens: [] as Entry[], tabs: [] as Entry[] });
  let options: StackOptions;
  let below: readonly Place[] = [];
  let hasFloor = false;
  let lastId = Date.now();
  let ownMoveDone: (() => void) | undefined;
  let leaving: Entry | undefined;
  let tapped: { screen?: Entry; front?: unknown; event?: MouseEvent } = {};
  const opening = new Set<string>();
  /** Aborted by a person's next Back or Forward: he no longer waits for the screen that is being fetched. */
  let waiting = new AbortController();

  const top = () => view.screens.at(-1);
  const trail = (): Place[] => [...below, ...view.screens.map(({ id, address }) => ({ id, address }))];
  const depth = () => trail().length;
  /**
   * How many screens the browser's history counts where it stands, which a person may have moved since. An address that
   * was typed into the browser lies one above the top screen.
   */
  const historyDepth = () => historyTrail()?.length ?? depth() + 1;
  /** The id of the screen at which the browser's history stands. */
  const historyId = () => historyTrail()?.at(-1)?.id;
  /** Offers Back to what is open: a question, a popup, an unsaved form. true when it was taken: the screen stays. */
  const offerBack = () => options.closeOverlay?.() || fire(top(), "back");
  function wake() {
    new Set([...view.tabs, ...view.screens]).forEach((entry) => fire(entry, "wake"));
    options.woken?.();
  }

  /** One change at a time: the browser's history answers later, so what is asked meanwhile waits here. */
  const inTurn = createTurns();

  /** undefined when the screen cannot be had, or `givenUp` comes first. */
  async function make(plan: Plan, givenUp?: AbortSignal): Promise<Entry | undefined> {
    const coming = options.load(plan.address);
    const screen = await (givenUp ? Promise.race([untilAborted(givenUp), coming]) : coming);
    if (!screen) return undefined;
    const { id = ++lastId, isRestored = false } = plan;
    return { ...plan, id, isRestored, screen: markRaw(screen), hooks: new Map(), isRefused: ref(false) };
  }

  /** Puts the new stack in place and tells the screens: hide or unload of the old, load (setup) and show of the new. */
  async function change(screens: Entry[], tabs = view.tabs) {
    const was = top();
    const kept = new Set([...screens, ...tabs]);
    if (was && was !== screens.at(-1) && kept.has(was)) fire(was, "hide");
    for (const entry of new Set([...view.screens, ...view.tabs].reverse())) if (!kept.has(entry)) fire(entry, "unload");
    Object.assign(view, { screens, tabs });
    await nextTick();
    const now = top();
    if (!now || now === was) return;
    options.shown?.(now);
    fire(now, "show");
  }

  function moveHistory(steps: number) {
    if (!steps) return Promise.resolve();
    return new Promise<void>((done) => {
      const timer = setTimeout(finish, HISTORY_ANSWER);
      function finish() {
        clearTimeout(timer);
        ownMoveDone = undefined;
        done();
      }
      ownMoveDone = finish;
      history.go(steps);
    });
  }

  /** Brings the browser's history back to the screen on top. */
  const alignHistory = () => moveHistory(Math.max(1, depth()) - historyDepth());

  function write(how: "pushState" | "replaceState") {
    const { address, query } = top()!;
    history[how]({ trail: trail() } satisfies HistoryState, "", `#${toLink(address, query)}`);
  }

  function fromLocation(): { address: Address; query: Query } {
    const { address, query } = fromLink(location.hash.slice(1));
    return isAddress(address) ? { address, query } : { address: home, query: {} };
  }

  /** Opens a screen as the only one. Roots of other tabs stay as they were left, unless everything is closed. */
  async function openAlone(address: Address, query: Query, keepTabs: boolean) {
    const tabs = keepTabs ? view.tabs : [];
    const entry = tabs.find((tab) => tab.address === address) ?? (await make({ address, query }));
    if (!entry) return;
    const steps = 1 - historyDepth();
    below = [];
    await change([entry], pageSettings(address).tab && !tabs.includes(entry) ? [...tabs, entry] : tabs);
    await moveHistory(steps);
    write("replaceState");
  }

  const instead = (address: Address) => {
    const other = options.instead?.(address);
    return other && other !== address ? other : undefined;
  };

  /**
   * Lays a history entry under the first screen, so that Back can close what is open there before it leaves.
   * Only on a tap: browsers skip entries that no person had a part in.
   */
  function layFloor() {
    if (hasFloor || depth() !== 1) return;
    hasFloor = true;
    history.replaceState({ trail: [] } satisfies HistoryState, "");
    write("pushState");
  }

  /** The second half of a double tap is not meant for the screen, popup or question that the first half has brought up. */
  function heardTap(event: MouseEvent) {
    const screen = top();
    const front = options.frontmost?.();
    const before = tapped.event?.timeStamp ?? 0;
    const isOnOther = tapped.screen !== screen || tapped.front !== front;
    if (event.detail > 1 && event.timeStamp - before < DOUBLE_TAP && isOnOther) {
      event.preventDefault();
      event.stopPropagation();
      return;
    }
    tapped = { screen, front, event };
    void inTurn(async () => (top() ? layFloor() : openFirst()));
  }

  /** After a person's Back or Forward, or a typed address: the browser's history has moved, and the stack follows. */
  async function follow() {
    tapped = {};
    const id = historyId();
    // Back and Forward at once: the history stands at the top screen again.
    if (id !== undefined && id === top()?.id) return;

    // Back while a popup is open: the popup closes, the screen stays.
    const isBack = historyDepth() < depth();
    if (isBack && offerBack()) return alignHistory();

    // Back to a screen that still stands below.
    const index = view.screens.findIndex((entry) => entry.id === id);
    if (index >= 0) return change(view.screens.slice(0, index + 1));

    // Back from the first screen to the entry that `layFloor` has laid under it: one more leaves the application.
    if (historyDepth() === 0) {
      hasFloor = false;
      return history.back();
    }

    // Forward over several screens opens only the next one: each stands on the one that it was opened from.
    const tooFar = historyDepth() - (depth() + 1);
    if (tooFar > 0) await moveHistory(-tooFar);

    // Back after a reload: the screen below has its place, but is not built. Without any screen, the first one is.
    const isRestored = isBack || !top();
    return openHere(isRestored);
  }

  /** Builds the screen at which the browser's history stands: in its old place (`isRestored`), or as a new one. */
  async function openHere(isRestored: boolean) {
    const { address, query } = fromLocation();
    const other = instead(address);
    if (other) return openAlone(other, {}, false).then(alignHistory);

    // Back after a reload builds one screen, and a tab never stands on others: of those below only the places are kept,
    // and Back builds them again. Any other screen, as after Forward, is put upon those that are open.
    const isTab = !!pageSettings(address).tab;
    const standsAlone = isRestored || isTab;
    const placesBelow = standsAlone ? trail().slice(0, historyDepth() - 1) : trail();

    const id = isRestored ? historyId() : undefined;
    const { signal } = waiting;
    const entry = await make({ id, address, query, opener: placesBelow.at(-1)?.id, isRestored }, signal);
    if (signal.aborted) return; // where a person has gone meanwhile has its turn
    if (!entry) return alignHistory();
    if (standsAlone) {
      below = placesBelow;
      await change([entry], isTab ? [...view.tabs.filter((tab) => tab.address !== address), entry] : view.tabs);
    } else {
      await change([...view.screens, entry]);
    }
    write("replaceState");
  }

  /** The first screen: after a reload the one that was on top, else the one that the address names. */
  const openFirst = () => openHere(!!history.state);

  async function pop(count: number) {
    const steps = Math.min(count, depth() - 1);
    if (steps >= view.screens.length) {
      // Back after a reload: the screen below is not built yet.
      await moveHistory(depth() - steps - historyDepth());
      await openHere(true);
    } else if (steps > 0) {
      await change(view.screens.slice(0, -steps));
      await alignHistory();
    } else if (top()?.address !== home) {
      // Nothing lies below, as after a link from outside: the arrow leads to the home page.
      await openAlone(home, {}, true);
    }
  }

  function back(count = 1) {
    const from = top();
    if (from && from === leaving) return Promise.resolve(); // a double tap
    leaving = from;
    return inTurn(() => pop(count)).finally(() => {
      leaving = undefined;
    });
  }

  return {
    view,
    top,
    /** The tap that is being dealt with, or the last one. */
    lastTap: () => tapped.event,
    /** Addresses of all screens from the lowest up, also of those that a reload has closed. */
    trail: () => trail().map(({ address }) => address),
    /** Whether a person can still come back to this screen, also to one that a reload has closed. */
    canReturnTo: (id: number) => [...trail(), ...view.tabs].some((place) => place.id === id),
    async start(given: StackOptions) {
      options = given;
      addEventListener("popstate", () => {
        if (ownMoveDone) return ownMoveDone();
        waiting.abort();
        waiting = new AbortController();
        // Back while a screen is still being fetched means that screen: the one below it stays.
        const isTyped = !historyTrail();
        const isFetching = opening.size > 0 && !!top();
        if (isFetching && !isTyped) void inTurn(alignHistory);
        else void inTurn(follow);
      });
      addEventListener("click", heardTap, { capture: true });
      hearWaking(wake);
      await inTurn(async () => {
        below = historyTrail() ?? [];
        await alignHistory(); // Forward into the application comes to what lies under its first screen
        await openFirst();
      });
    },
    push(address: Address, query: QueryValues = {}) {
      const link = toLink(address, query);
      if (opening.has(link)) return Promise.resolve(); // a double tap
      opening.add(link);
      const { signal } = waiting;
      return inTurn(async () => {
        const entry = await make({ address, query: fromLink(link).query, opener: trail().at(-1)?.id }, signal);
        if (!entry) return;
        await change([...view.screens, entry]);
        write("pushState");
      }).finally(() => opening.delete(link));
    },
    replace: (address: Address, query: QueryValues = {}) =>
      inTurn(async () => {
        const entry = await make({ address, query: fromLink(toLink(address, query)).query, opener: top()?.opener });
        if (!entry) return;
        await alignHistory(); // the screen that goes may be done with: Back meanwhile does not keep it
        await change([...view.screens.slice(0, -1), entry]);
        write("replaceState");
      }),
    relaunch: (address: Address, query: QueryValues = {}) =>
      inTurn(() => openAlone(address, fromLink(toLink(address, query)).query, false)),
    switchTab: (address: Address) => inTurn(() => openAlone(address, {}, true)),
    back,
    /** For what was handed over after its taker had come to the top. */
    showAgain: () => void fire(top(), "show"),
    /** As the phone's own Back: what is open first, then the screen. */
    goBack: () => (offerBack() ? Promise.resolve() : back()),
  };
}

export const stack = createStack();
