import { reactive } from "vue";
import { onUnload, useScreen } from "@/platform/screens";
import { closedFormBelow, keepPart, toIndex } from "@/trait";
import { noParts, type Draft } from "./draft";

/** What the draft holds beside the form, which its editor keeps. */
const ownFields = [...(Object.keys(noParts()) as (keyof Draft)[]), "levels"] as const;

/** One for each open editor, the newest last: the screens above an editor are its own. */
const held: Draft[] = [];

function hold(draft: Draft) {
  held.push(draft);
  onUnload(() => void held.splice(held.indexOf(draft), 1));
}

/** Gives the draft to the screens that its editor opens, until the editor is left. */
export function holdDraft(draft: Draft) {
  keepPart("parts", draft, { fields: ownFields });
  hold(draft);
}

/** The draft of an editor that a reload has closed: the screens that it had opened go on with it. */
function interrupted(): Draft | undefined {
  const closed = useScreen().isRestored ? closedFormBelow("/pagesMain/goods/goods") : undefined;
  if (!closed) return undefined;
  const { form, shown, parts, ...others } = closed.values as Record<string, Draft["form"]>;
  const draft = reactive({ ...noParts(), levels: [], ...parts, form, shown }) as Draft;
  closed.hold(() => ({
    ...others,
    form: draft.form,
    shown: draft.shown,
    parts: Object.fromEntries(ownFields.map((field) => [field, draft[field]])),
  }));
  hold(draft);
  return draft;
}

/** The goods that the editor below is open for. Without one there is nothing to do here. */
export function useDraft(): Draft {
  const draft = held.at(-1) ?? interrupted();
  if (!draft) toIndex();
  return draft ?? { ...noParts(), form: {}, shown: {}, levels: [] };
}
