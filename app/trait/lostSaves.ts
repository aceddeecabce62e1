import { stack, type Entry } from "@/platform/screens";
import { dropInterrupted, interruptedParts, isFromEarlierVisit } from "./drafts";
import { _alert } from "./feedback";
import type { useSave } from "./formSubmit";
import { getInfo } from "./request";

type KeptSave = ReturnType<typeof useSave>["own"];

/** Whether an unanswered save was stored; undefined when the server could not be asked. */
export async function askIsStored({ saveKey }: KeptSave): Promise<boolean | undefined> {
  const reply = await getInfo("/app/isStored", { key: saveKey }, { loading: true });
  return reply?.info.isStored;
}
export const tellIsStored = () => _alert("上次的内容已保存");

/** false when the server could not be asked. */
async function settle(screen: Entry, save: KeptSave): Promise<boolean> {
  const isStored = await askIsStored(save);
  if (isStored && stack.view.screens.includes(screen)) {
    dropInterrupted(screen);
    await tellIsStored();
  }
  return isStored !== undefined;
}

/**
 * Before an interrupted form is taken up: if the reply to its save was lost and the server has stored it, the user is
 * told, and the screen starts without it. The form keeps its `own` of `useSave` as the part "save".
 *
 * After a reload in place a form stands there again, and saving it again tells the same. One that `changesItsSource`
 * asks then, too: the server no longer has what it stood on. undefined when there is nothing to ask.
 */
export function settleLostSave(screen: Entry, changesItsSource = false): Promise<boolean> | undefined {
  if (!isFromEarlierVisit(screen) && !changesItsSource) return undefined;
  const save = interruptedParts(screen)?.save as KeptSave | undefined;
  return save?.isUnanswered ? settle(screen, save) : undefined;
}
