import { reactive } from "vue";
import { onUnload, useScreen } from "@/platform/screens";
import { pageMemory } from "@/platform/storage";
import { toIndex } from "@/trait";
import { noParts, type Draft } from "./draft";

const KEY = "goodsDraft";

interface Held {
  draft: Draft;
  /** What its editor was opened with. */
  opening: string;
  /**
   * Told by its editor; what has not arrived yet is not worth keeping. After a reload of the page the editor is missing
   * until the user comes back to it.
   */
  isWhole?: () => boolean;
}

/** One for each open editor, the newest last: the screens above an editor are its own. */
const held: Held[] = [];

// A reload takes the editor below away, and what was typed with it.
globalThis.document?.addEventListener("visibilitychange", () => {
  const last = held.at(-1);
  if (document.visibilityState === "hidden" && last && last.isWhole?.() !== false) pageMemory.write(KEY, last);
});

/** What a reload has interrupted, for the screens that are built again in their old places. */
function interrupted(): Held | undefined {
  const last = held.at(-1);
  if (last || !useScreen().isRestored) return last;
  const kept = pageMemory.read<Held>(KEY);
  if (kept) held.push({ ...kept, draft: reactive(kept.draft) });
  return held.at(-1);
}

/** For an editor that is built again: the draft that it had. */
export function keptDraft(opening: string): Draft | undefined {
  const last = useScreen().isRestored ? interrupted() : undefined;
  if (last?.isWhole) return undefined;
  held.splice(0, held.length, ...held.filter(({ isWhole }) => isWhole));
  pageMemory.remove(KEY);
  return last?.opening === opening ? last.draft : undefined;
}

/** Gives the draft to the screens that its editor opens, until the editor is left. */
export function holdDraft(draft: Draft, opening: string, isWhole: () => boolean) {
  const own: Held = { draft, opening, isWhole };
  held.push(own);
  onUnload(() => {
    held.splice(held.indexOf(own), 1);
    pageMemory.remove(KEY);
  });
}

/** The goods that the editor below is open for. Without one there is nothing to do here. */
export function useDraft(): Draft {
  const draft = interrupted()?.draft;
  if (!draft) toIndex();
  return draft ?? { ...noParts(), form: {}, shown: {}, levels: [] };
}
