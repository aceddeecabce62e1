import { nanoid } from "nanoid";
import { isRef, nextTick, onBeforeMount } from "vue";
import type { Address } from "@/config/pages";
import { fromLink, onUnload, stack, toLink, useScreen, type Entry } from "@/platform/screens";
import { readValue, removeValue, storedKeys, writeValue } from "@/platform/storage";
import { _cfm } from "./feedback";
import { getStorageSync } from "./storage";

const PREFIX = "draft:";
/** As long as an unused login lives. */
const KEPT_FOR = 30 * 24 * 3600_000;

interface Extent<Field extends string = string> {
  /** All of it, where none are named. */
  fields?: readonly Field[];
  /** What is never written down: secrets, and what nobody has entered. */
  except?: readonly Field[];
}
interface Part extends Extent {
  state: object;
}
type Values = Record<string, object | undefined>;
/** Whether a part of what was kept still holds, by its name. */
type Holds = (name: string) => boolean;
interface Kept {
  at: number;
  id: string;
  /** The screen on which it was entered: after a reload on the spot it is still the same one. */
  place: number;
  of?: string;
  openedFor?: string;
  /** Else it was kept only for the screens above it, or for the way back from them. */
  isEntered: boolean;
  /** Its fields go on telling what is missing. */
  isRefused?: boolean;
  values: Values;
}

/** What a person enters on one screen. */
interface Draft {
  key: string;
  id: string;
  /** The form that has opened this one: what is chosen for one bill does not turn up in the next. */
  of?: string;
  /** What stood in that form when this one was opened: where it has changed since, the form is right. */
  openedFor?: string;
  parts: Map<string, Part>;
  /** What an interrupted form had held; each part takes its own, also one that comes later. */
  left: Values;
  /** Each part as it was found; undefined until the form is there. */
  found?: Map<string, string>;
  /** Somebody has begun with it: what the phone fills in before that is not worth keeping. */
  isBegun: boolean;
  /** Saved, or left for good. */
  isDone: boolean;
}
const drafts = new Map<Entry, Draft>();

const ownPrefix = () => `${PREFIX}${getStorageSync("userId")}:`;

/** For what is too large to be written with its form; it goes with the user's drafts. */
export const ownKey = (name: string) => ownPrefix() + name;

function keyOf({ address, query }: Entry) {
  const before = stack.trail().slice(0, -1);
  const depth = before.filter((below) => below === address).length; // a form may lead to another of its kind
  const { isScan: _, scanResult: __, ...own } = query; // opened by a scan, it is the same form
  return `${ownPrefix()}${depth}:${toLink(address, own)}`;
}

function read(key: string): Kept | undefined {
  try {
    const kept = readValue(key) as Kept | undefined;
    return kept && Date.now() - kept.at < KEPT_FOR ? kept : undefined;
  } catch {
    return undefined;
  }
}
function write(key: string, kept: Omit<Kept, "at">) {
  try {
    writeValue(key, { ...kept, at: Date.now() } satisfies Kept);
  } catch {
    // the phone is full: what was kept before stays
  }
}

const pick = ({ state, fields = isRef(state) ? ["value"] : Object.keys(state), except = [] }: Part) =>
  Object.fromEntries(
    fields.filter((field) => !except.includes(field)).map((field) => [field, Reflect.get(state, field)]),
  );
const valuesOf = ({ parts }: Draft): Values => Object.fromEntries([...parts].map(([name, part]) => [name, pick(part)]));
const textOf = (part: Part) => JSON.stringify(pick(part));
const textsOf = ({ parts }: Draft) => new Map([...parts].map(([name, part]) => [name, textOf(part)]));

const hasEntries = ({ isBegun, isDone, parts, found }: Draft) =>
  isBegun && !isDone && [...parts].some(([name, part]) => textOf(part) !== found?.get(name));

function storeAll() {
  let isEntered = false;
  for (const [screen, draft] of [...drafts].reverse()) {
    isEntered ||= hasEntries(draft); // also on a screen that this one has opened
    if (draft.isDone || !draft.found) continue;
    const { key, id, of, openedFor } = draft;
    if (isEntered || screen !== stack.top()) {
      const isRefused = screen.isRefused.value;
      write(key, { id, place: screen.id, of, openedFor, isEntered, isRefused, values: valuesOf(draft) });
    } else removeValue(key);
  }
  removeOld();
}

const readAll = (prefix: string) =>
  storedKeys()
    .filter((key) => key.startsWith(prefix) && key.includes("/"))
    .map((key) => ({ key, kept: read(key) }));

/** What was begun above a form goes with it. */
function removeOld() {
  const all = readAll(PREFIX);
  const forms = new Set([...all.map(({ kept }) => kept?.id), ...[...drafts.values()].map(({ id }) => id)]);
  for (const { key, kept } of all) if (!kept || (kept.of && !forms.has(kept.of))) removeValue(key);
}

/** The draft of a form that a reload has closed. */
function newestOf(address: Address | undefined) {
  const [newest] = readAll(ownPrefix())
    .filter(({ key }) => fromLink(key.slice(key.indexOf("/"))).address === address)
    .sort((a, b) => (b.kept?.at ?? 0) - (a.kept?.at ?? 0));
  return newest;
}

function begin() {
  const draft = drafts.get(stack.top()!);
  if (!draft || draft.isBegun || !draft.found) return;
  draft.isBegun = true;
  draft.found = textsOf(draft);
}

if (globalThis.document) {
  // Phones throw the page away while another application is looked at, and load it again.
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "hidden") storeAll();
  });
  for (const act of ["pointerdown", "keydown", "input", "broadcast"]) addEventListener(act, begin, { capture: true });
}

function formBelow(screen: Entry): string | undefined {
  const { screens } = stack.view;
  const below = screens[screens.indexOf(screen) - 1];
  const form = below && drafts.get(below);
  if (form?.isDone) return undefined; // saved, it is no longer kept: what is begun above it would go at once
  if (below || !screen.isRestored) return form?.id;
  return newestOf(stack.trail().at(-2))?.kept?.id;
}

function draftHere(): Draft {
  const screen = useScreen();
  const known = drafts.get(screen);
  if (known) return known;
  const key = keyOf(screen);
  const draft: Draft = {
    key,
    id: nanoid(),
    of: formBelow(screen),
    parts: new Map(),
    left: {},
    isBegun: false,
    isDone: false,
  };
  drafts.set(screen, draft);
  onUnload(() => {
    // What the user has not been shown again, he has not given up.
    if (!draft.isDone && draft.found) removeValue(key);
    drafts.delete(screen);
  });
  return draft;
}

function putBack({ left, parts }: Draft, names: readonly string[]) {
  for (const name of names) {
    const part = parts.get(name);
    if (!part || !left[name]) continue;
    if (Array.isArray(part.state)) part.state.length = 0; // it may have been longer
    Object.assign(part.state, left[name]);
  }
}

/**
 * Names something that a person enters on this screen; a ref, or all or some fields of an object. Whatever happens to
 * the page, the application or the login, it stands there again when the screen is next opened in the same way.
 */
export function keepPart<T extends object>(name: string, state: T, extent: Extent<keyof T & string> = {}): T {
  const draft = draftHere();
  const part: Part = { state, ...extent };
  draft.parts.set(name, part);
  if (draft.found) {
    draft.found.set(name, textOf(part));
    putBack(draft, [name]);
    delete draft.left[name];
  }
  return state;
}

/** What an interrupted form had held, where this screen goes on with it. */
function findInterrupted({ key, of, openedFor }: Draft, { id }: Entry): Kept | undefined {
  const kept = read(key);
  const isSame = kept?.isEntered && kept.of === of && kept.openedFor === openedFor;
  return kept?.place === id || isSame ? kept : undefined;
}

/** An interrupted form that has not been taken up yet. */
function waitingFor(screen: Entry): Kept | undefined {
  const draft = drafts.get(screen);
  return draft && !draft.found ? findInterrupted(draft, screen) : undefined;
}
/** Its parts, by their names. */
export const interruptedParts = (screen: Entry): Values | undefined => waitingFor(screen)?.values;
/** It was interrupted on an earlier visit, not by a reload on the spot. */
export function isFromEarlierVisit(screen: Entry): boolean {
  const kept = waitingFor(screen);
  return !!kept && kept.place !== screen.id;
}
/** The interrupted form is over: this screen starts without it. */
export function dropInterrupted(screen: Entry) {
  const draft = drafts.get(screen);
  if (draft) removeValue(draft.key);
}

/** Puts back what was interrupted. Gives the names of its parts, if there was any. */
function takeUp(draft: Draft, screen: Entry, holds: Holds = () => true): string[] | undefined {
  const isFirst = !draft.found;
  if (!isFirst) removeValue(draft.key); // loaded anew, it is what the server has
  draft.found = textsOf(draft);
  draft.isBegun = false;
  const kept = isFirst ? findInterrupted(draft, screen) : undefined;
  if (!kept) return undefined;
  screen.isRefused.value = !!kept.isRefused;
  const left = Object.fromEntries(Object.entries(kept.values).filter(([name]) => holds(name)));
  Object.assign(draft, { id: kept.id, of: kept.of, openedFor: kept.openedFor, left, isBegun: true });
  const names = [...draft.parts.keys()];
  putBack(draft, names);
  return names;
}
function forget({ left }: Draft, names: readonly string[]) {
  for (const name of names) delete left[name];
}

/** The form is there: what was interrupted goes on. undefined when there is nothing to wait for. */
export function resumeDraft(screen: Entry, holds?: Holds): Promise<void> | undefined {
  const draft = drafts.get(screen);
  const names = draft && takeUp(draft, screen, holds);
  if (!names) return undefined;
  return nextTick().then(() => {
    putBack(draft, names); // what follows from the parts has brought values of its own
    forget(draft, names);
  });
}

/**
 * The same for what is stored already: on a later visit, changes that were never saved would pass for it. So the user is
 * asked first. Only 放弃修改 drops them; Back does not.
 */
export async function resumeStored(screen: Entry): Promise<void> {
  const texts = { confirmText: "放弃修改", cancelText: "继续修改" };
  if (isFromEarlierVisit(screen) && (await _cfm("上次修改的内容还未保存", texts))) dropInterrupted(screen);
  await resumeDraft(screen);
}

/**
 * Keeps what is entered on a screen that has nothing to load: it stands there before the screen is drawn. A screen above
 * a form names what it was opened for, as it stands in the form: what was begun comes back for that alone. Which line,
 * goods or customer that is, its address tells.
 */
export function keepForm(parts: Record<string, object>, openedFor?: unknown) {
  const screen = useScreen();
  if (openedFor !== undefined) draftHere().openedFor = JSON.stringify(openedFor);
  for (const [name, state] of Object.entries(parts)) keepPart(name, state);
  onBeforeMount(() => {
    const draft = drafts.get(screen)!;
    if (!draft.found) forget(draft, takeUp(draft, screen) ?? []);
  });
}

/** Something was entered that only a save keeps. */
export function isDraftChanged(screen: Entry): boolean {
  const draft = drafts.get(screen);
  return !!draft && hasEntries(draft);
}

/** Fills in what an answer has brought: nobody has entered that. */
export function fillIn(screen: Entry, fill: () => void) {
  const isEntered = isDraftChanged(screen);
  fill();
  const draft = drafts.get(screen);
  if (draft?.found && !isEntered) draft.found = textsOf(draft);
}

/**
 * The form below this screen, where a reload has closed it. What `hold` is told to read goes back there, for the
 * form is built again when this screen is left.
 */
export function closedFormBelow(address: Address) {
  const newest = newestOf(address);
  if (!newest?.kept) return undefined;
  const { key, kept } = newest;
  return {
    values: kept.values,
    hold(read: () => Values) {
      const put = () => write(key, { ...kept, isEntered: true, values: read() });
      document.addEventListener("visibilitychange", put);
      onUnload(() => {
        document.removeEventListener("visibilitychange", put);
        put();
      });
    },
  };
}

/** It was saved: nothing of it comes back. */
export function endDraft(screen: Entry) {
  const draft = drafts.get(screen);
  if (!draft) return;
  draft.isDone = true;
  removeValue(draft.key);
  // What was begun above it meanwhile stays, though the form is no longer kept.
  for (const above of drafts.values()) if (above.of === draft.id) above.of = undefined;
}

/** The same screen now takes the next record. */
export function renewDraft(screen: Entry) {
  const draft = drafts.get(screen);
  if (draft) Object.assign(draft, { isDone: false, isBegun: false, found: textsOf(draft) });
}

/** The login has ended by itself: whoever signs in again finds what he had begun. */
export function suspendDrafts() {
  storeAll();
  for (const draft of drafts.values()) draft.isDone = true;
}

/** The user signs out: nobody finds anything of his on this phone. */
export function dropDrafts() {
  for (const draft of drafts.values()) draft.isDone = true;
  const own = ownPrefix();
  storedKeys()
    .filter((key) => key.startsWith(own))
    .forEach(removeValue);
}
