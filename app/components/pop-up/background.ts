import { isEntry } from "@/platform/strayKeys";

/** Popups that stand open, the latest last, and what they keep out of reach. */
const open: HTMLElement[] = [];
const held = new Set<Element>();
export const frontmost = () => open.at(-1);

/** These say themselves when they are out of reach, as a form while it is saved: there their parts are held. */
const SAYS_ITSELF = ".screen-body, .bill, .layer, .tab-bar";
const partsOf = (element: Element) => (element.matches(SAYS_ITSELF) ? [...element.children] : [element]);

/**
 * All of its screen but the popup itself; of all screens, if it stands over them. What drops from under a bar leaves
 * that within reach, and messages are always heard.
 */
function behind(popup: HTMLElement): Element[] {
  const found: Element[] = [];
  const isDropped = popup.matches(".van-popup--top");
  let inner: Element = popup;
  while (inner.parentElement && !inner.matches(".layer, #app")) {
    const siblings = [...inner.parentElement.children];
    const others = isDropped ? siblings.slice(siblings.indexOf(inner) + 1) : siblings;
    found.push(...others.filter((each) => each !== inner && !each.matches(".van-overlay, .over")));
    inner = inner.parentElement;
  }
  return found.flatMap(partsOf);
}

function holdBackground() {
  for (const element of held) element.removeAttribute("inert");
  held.clear();
  // Each screen has a popup on top of its own, and so has what lies under all of them.
  const onTop = new Map(open.map((popup) => [popup.closest(".layer"), popup]));
  for (const element of [...onTop.values()].flatMap(behind)) {
    if (element.hasAttribute("inert")) continue;
    element.setAttribute("inert", "");
    held.add(element);
  }
}

/** Takes the focus into a popup and all else out of reach. Gives what undoes both. */
export function bringForward(popup: HTMLElement): () => void {
  const opener = document.activeElement;
  open.push(popup);
  holdBackground();
  if (!popup.contains(document.activeElement)) popup.focus({ preventScroll: true });
  return () => {
    const isFocusFree = document.activeElement === document.body || popup.contains(document.activeElement);
    open.splice(open.indexOf(popup), 1);
    holdBackground();
    // No keyboard comes up because something was closed.
    if (isFocusFree && opener instanceof HTMLElement && !isEntry(opener)) opener.focus({ preventScroll: true });
  };
}
