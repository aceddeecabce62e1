import { nextTick } from "vue";
import { onUnload, toLink, useScreen, type Entry } from "@/platform/screens";
import { pageMemory } from "@/platform/storage";
import { getLoginUser } from "../global";

const KEY = "billDrafts";

interface Part {
  state: object;
  /** All of it, where none are named. */
  fields?: readonly string[];
}
interface Draft {
  parts: Record<string, Part>;
  /** Told by the bill's form. */
  isUnsaved: () => boolean;
  /** Before that, what a reload has left is still all there is. */
  isThere: boolean;
}
type Kept = Record<string, Record<string, object>>;

/** New bills by their screens. */
const drafts = new Map<Entry, Draft>();

const openingOf = ({ address, query }: Entry) => `${getLoginUser()?.userId} ${toLink(address, query)}`;
const readKept = () => pageMemory.read<Kept>(KEY) ?? {};
const pick = ({ state, fields = Object.keys(state) }: Part) =>
  Object.fromEntries(fields.map((field) => [field, Reflect.get(state, field)]));

// Phones throw the page away while another application is looked at, and load it again.
globalThis.document?.addEventListener("visibilitychange", () => {
  if (document.visibilityState !== "hidden" || !drafts.size) return;
  const kept = readKept();
  for (const [screen, { parts, isUnsaved, isThere }] of drafts) {
    if (!isThere) continue;
    delete kept[openingOf(screen)];
    if (!isUnsaved()) continue;
    kept[openingOf(screen)] = Object.fromEntries(Object.entries(parts).map(([name, part]) => [name, pick(part)]));
  }
  pageMemory.write(KEY, kept);
});

function draftHere(): Draft {
  const screen = useScreen();
  const draft = drafts.get(screen) ?? { parts: {}, isUnsaved: () => false, isThere: false };
  if (!drafts.has(screen)) {
    drafts.set(screen, draft);
    onUnload(() => {
      const kept = readKept();
      delete kept[openingOf(screen)];
      pageMemory.write(KEY, kept);
      drafts.delete(screen);
    });
  }
  return draft;
}

/** What a person has entered into the new bill of this screen: after a reload of the page it stands there again. */
export function keepPart<T extends object>(name: string, state: T, fields?: (keyof T & string)[]) {
  draftHere().parts[name] = { state, fields };
  return state;
}
export const keepWhile = (isUnsaved: () => boolean) => void (draftHere().isUnsaved = isUnsaved);

/** Puts back what a reload has interrupted; undefined when there is nothing to wait for. */
export function resumeDraft(screen: Entry): Promise<void> | undefined {
  const draft = drafts.get(screen);
  if (!draft || draft.isThere) return undefined;
  draft.isThere = true;
  const kept = screen.isRestored ? readKept()[openingOf(screen)] : undefined;
  if (!kept) return undefined;
  const resume = () => {
    for (const [name, { state }] of Object.entries(draft.parts)) Object.assign(state, kept[name]);
  };
  resume();
  return nextTick().then(resume); // the lines have brought sums of their own
}
