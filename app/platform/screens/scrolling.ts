import { fire, stack, type Entry } from "./stack";

const REACH_BOTTOM = 50;
const SMOOTH = 100;

const bodyOf = (entry: Entry | undefined) =>
  document.querySelector<HTMLElement>(`.layer[data-id="${entry?.id}"] .screen-body`);

/** Tells the screen once when its end comes near, and again after it has grown. */
export function heardScrolling(entry: Entry, body: HTMLElement) {
  const near = body.scrollTop + body.clientHeight > body.scrollHeight - REACH_BOTTOM;
  const height = String(body.scrollHeight);
  if (near && body.dataset.near !== height) fire(entry, "reachBottom");
  if (near) body.dataset.near = height;
  else delete body.dataset.near;
}

export function scrollScreen(top: number) {
  const screen = stack.top();
  // Asked for its place before what is new is drawn, the browser would work out the screen twice.
  requestAnimationFrame((start) => {
    const body = bodyOf(screen);
    if (!body || body.scrollTop === top) return;
    const from = body.scrollTop;
    const step = (now: number) => {
      const part = Math.min(1, (now - start) / SMOOTH);
      body.scrollTop = from + (top - from) * part;
      if (part < 1) requestAnimationFrame(step);
    };
    requestAnimationFrame(step);
  });
}

/** Distance of an element from the top of what is visible, or undefined when there is none. */
export function topOfElement(selector: string): number | undefined {
  const body = bodyOf(stack.top());
  const element = body?.querySelector(selector);
  return body && element ? element.getBoundingClientRect().top - body.getBoundingClientRect().top : undefined;
}

/** Brings the element to the top, and keeps it there while more is drawn above it, until somebody uses the screen. */
export function stayAt(element: HTMLElement) {
  const body = element.closest(".screen-body");
  if (!body) return;
  const align = () => {
    body.scrollTop += element.getBoundingClientRect().top - body.getBoundingClientRect().top;
  };
  const drawing = new MutationObserver(align);
  drawing.observe(body, { childList: true, characterData: true, subtree: true });
  for (const use of ["pointerdown", "wheel", "keydown"]) {
    body.addEventListener(use, () => drawing.disconnect(), { once: true, passive: true });
  }
  align();
}

/** Brings the first of these elements into sight, where there is one. */
export const showFirst = (selector: string) =>
  bodyOf(stack.top())?.querySelector(selector)?.scrollIntoView({ block: "center", behavior: "smooth" });
