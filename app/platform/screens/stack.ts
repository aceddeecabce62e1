import { markRaw, nextTick, ref, shallowReactive, type Component, type Ref } from "vue";
import { home, isAddress, pageSettings, type Address } from "@/config/pages";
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
  /** Asked first when a person goes back: true when something over all screens has dealt with it. */
  hold?: () => boolean;
  /** Told when a screen comes to the top. */
  shown?: (entry: Entry) => void;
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

/** undefined for an address that was typed into the browser. */
function here(): HistoryState | undefined {
  const state = history.state as Partial<HistoryState> | null;
  return state?.trail && (state as HistoryState);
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
  let queue: Promise<unknown> = Promise.resolve();
  let ownMoveDone: (() => void) | undefined;
  let leaving: Entry | undefined;
  let tapped: { screen?: Entry; event?: MouseEvent } = {};
  const opening = new Set<string>();
  /** Comes with a person's next Back or Forward. */
  let move: Promise<undefined>;
  let tellMove: () => void;

  const top = () => view.screens.at(-1);
  const trail = (): Place[] => [...below, ...view.screens.map(({ id, address }) => ({ id, address }))];
  const depth = () => trail().length;
  /** Where the browser's history is, which a person may have moved since. */
  const reached = () => here()?.trail.length ?? depth() + 1;
  const held = () => options.hold?.() || fire(top(), "back");
  const wake = () => new Set([...view.tabs, ...view.screens]).forEach((entry) => fire(entry, "wake"));

  /** One change at a time: the browser's history answers later, so what is asked meanwhile waits here. */
  function inTurn<T>(change: () => Promise<T>): Promise<T> {
    const turn = queue.then(change);
    queue = turn.catch((error) => console.error(error));
    return turn;
  }

  function awaitMove() {
    move = new Promise((done) => {
      tellMove = () => done(undefined);
    });
  }

  /** A screen that is given up at a person's move is not waited for any longer then. */
  async function make(plan: Plan, givenUp?: typeof move): Promise<Entry | undefined> {
    const coming = options.load(plan.address);
    const screen = await (givenUp ? Promise.race([givenUp, coming]) : coming);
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
  const holdHistory = () => moveHistory(Math.max(1, depth()) - reached());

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
    const steps = 1 - reached();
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

  /** The second half of a double tap is not meant for the screen that the first half has brought up. */
  function heardTap(event: MouseEvent) {
    const screen = top();
    const before = tapped.event?.timeStamp ?? 0;
    if (event.detail > 1 && event.timeStamp - before < DOUBLE_TAP && tapped.screen !== screen) {
      event.preventDefault();
      event.stopPropagation();
      return;
    }
    tapped = { screen, event };
    void inTurn(async () => (top() ? layFloor() : restore()));
  }

  /** A person's Back or Forward, or an address typed into the browser. */
  async function follow() {
    tapped = {};
    const id = here()?.trail.at(-1)?.id;
    if (id !== undefined && id === top()?.id) return;
    const at = view.screens.findIndex((entry) => entry.id === id);
    const back = reached() < depth();
    if (back && held()) return holdHistory();
    if (at >= 0) return change(view.screens.slice(0, at + 1));
    if (!reached()) {
      hasFloor = false;
      return history.back();
    }
    await moveHistory(Math.min(0, depth() + 1 - reached())); // forward one by one: all below stay as they are
    return openHere(back || !top());
  }

  /** Builds the screen that the browser's history has come to. */
  async function openHere(isRestored: boolean) {
    const { address, query } = fromLocation();
    const other = instead(address);
    if (other) return openAlone(other, {}, false).then(holdHistory);
    const next = move;
    const isTab = pageSettings(address).tab;
    const isAlone = isRestored || !!isTab;
    const under = isAlone ? trail().slice(0, reached() - 1) : trail();
    const id = isRestored ? here()?.trail.at(-1)?.id : undefined;
    const entry = await make({ id, address, query, opener: under.at(-1)?.id, isRestored }, next);
    if (next !== move) return; // where a person has gone meanwhile has its turn
    if (!entry) return holdHistory();
    if (isAlone) {
      below = under;
      await change([entry], isTab ? [...view.tabs.filter((tab) => tab.address !== address), entry] : view.tabs);
    } else {
      await change([...view.screens, entry]);
    }
    write("replaceState");
  }

  const restore = () => openHere(!!history.state);

  async function pop(count: number) {
    const steps = Math.min(count, depth() - 1);
    if (steps >= view.screens.length) {
      await moveHistory(depth() - steps - reached());
      await openHere(true); // not built since the reload
    } else if (steps > 0) {
      await change(view.screens.slice(0, -steps));
      await holdHistory();
    } else if (top()?.address !== home) {
      await openAlone(home, {}, true);
    }
  }

  return {
    view,
    top,
    /** The tap that is being dealt with, or the last one. */
    lastTap: () => tapped.event,
    /** Addresses of all screens from the lowest up, also of those that a reload has closed. */
    trail: () => trail().map(({ address }) => address),
    /** Whether a person can still come back to this screen, also to one that a reload has closed. */
    holds: (id: number) => [...trail(), ...view.tabs].some((place) => place.id === id),
    async start(given: StackOptions) {
      options = given;
      awaitMove();
      addEventListener("popstate", () => {
        if (ownMoveDone) return ownMoveDone();
        tellMove();
        awaitMove();
        // Back while a screen is still being fetched means that screen: the one below it stays.
        void inTurn(opening.size && here() && top() ? holdHistory : follow);
      });
      addEventListener("click", heardTap, { capture: true });
      hearWaking(wake);
      await inTurn(async () => {
        below = here()?.trail ?? [];
        await holdHistory(); // Forward into the application comes to what lies under its first screen
        await restore();
      });
    },
    push(address: Address, query: QueryValues = {}) {
      const link = toLink(address, query);
      if (opening.has(link)) return Promise.resolve(); // a double tap
      opening.add(link);
      const next = move;
      return inTurn(async () => {
        const entry = await make({ address, query: fromLink(link).query, opener: trail().at(-1)?.id }, next);
        if (!entry) return;
        await change([...view.screens, entry]);
        write("pushState");
      }).finally(() => opening.delete(link));
    },
    replace: (address: Address, query: QueryValues = {}) =>
      inTurn(async () => {
        const entry = await make({ address, query: fromLink(toLink(address, query)).query, opener: top()?.opener });
        if (!entry) return;
        await holdHistory(); // the screen that goes may be done with: Back meanwhile does not keep it
        await change([...view.screens.slice(0, -1), entry]);
        write("replaceState");
      }),
    relaunch: (address: Address, query: QueryValues = {}) =>
      inTurn(() => openAlone(address, fromLink(toLink(address, query)).query, false)),
    switchTab: (address: Address) => inTurn(() => openAlone(address, {}, true)),
    back(count = 1) {
      const from = top();
      if (from && from === leaving) return Promise.resolve(); // a double tap
      leaving = from;
      return inTurn(() => pop(count)).finally(() => {
        leaving = undefined;
      });
    },
    /** For what was handed over after its taker had come to the top. */
    showAgain: () => void fire(top(), "show"),
    /** As the phone's own Back: what is open first, then the screen. */
    goBack: () =>
      inTurn(async () => {
        if (!held()) await pop(1);
      }),
  };
}

export const stack = createStack();
