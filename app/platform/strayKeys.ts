/** Focus there brings up the phone's keyboard. */
export const isEntry = (element: Element) => element.matches("input:not([readonly]), textarea:not([readonly])");

/** There a key presses nothing: a space scrolls. */
const isPage = (element: Element) => element === document.body;

/**
 * A scanner that types like a keyboard ends with Enter, wherever the focus is: mostly on what was tapped last. So keys
 * press only for whoever moves about by key; in an entry they are typed.
 */
export function keepStrayKeys() {
  let isMovedByKey = false;
  function hearMove({ key, target }: KeyboardEvent) {
    if (key === "Tab") isMovedByKey = true;
    // Only a scanner types where nothing can be entered.
    else if (!isEntry(target as Element) && key !== " " && key.length === 1) isMovedByKey = false;
  }
  function hearKey(event: KeyboardEvent) {
    const isPress = event.key === "Enter" || event.key === " ";
    const target = event.target as Element;
    // A question has the focus itself when it comes up, and would take Enter for its answer before it is read.
    const isMeant = isMovedByKey && !target.matches("[role=dialog]");
    if (!isPress || isMeant || isEntry(target) || isPage(target)) return;
    event.preventDefault();
    event.stopPropagation();
  }
  addEventListener("keydown", hearMove, { capture: true });
  addEventListener("keydown", hearKey, { capture: true });
  addEventListener("keyup", hearKey, { capture: true }); // a space presses when it is let go
  addEventListener("pointerdown", () => (isMovedByKey = false), { capture: true });
}
