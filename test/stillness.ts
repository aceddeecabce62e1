import { page } from "./phone";

/** Every answer, or those of some paths, waits until the function that this gives is called. */
export async function holdAnswers(paths = "**") {
  let letGo = () => {};
  const isFree = new Promise<void>((done) => (letGo = done));
  await page.route(`**/api/${paths}`, async (route) => {
    await isFree;
    await route.fallback().catch(() => {});
  });
  return letGo;
}

/** Notes where everything stands that is painted now; the function that this gives tells what has moved since. */
export async function notePlaces() {
  const painted = await page.evaluateHandle(() => {
    const screen = document.querySelector(".layer:not(.below)")!;
    const holdsText = (element: Element) =>
      element.matches("input, textarea, img, svg") ||
      [...element.childNodes].some((node) => node.nodeType === Node.TEXT_NODE && node.textContent!.trim());
    const isSeen = (element: Element) => {
      const { top, bottom, height } = element.getBoundingClientRect();
      return height > 0 && bottom > 0 && top < innerHeight;
    };
    return [...screen.querySelectorAll("*")]
      .filter((element) => holdsText(element) && isSeen(element))
      .map((element) => ({ element, top: element.getBoundingClientRect().top, text: element.textContent!.trim() }));
  });
  return () =>
    painted.evaluate((all) => {
      if (!all.length) return ["nothing was painted"];
      return all
        .filter(({ element }) => element.isConnected && element.getClientRects().length)
        .map(({ element, top, text }) => ({ text, by: Math.round(element.getBoundingClientRect().top - top) }))
        .filter(({ by }) => Math.abs(by) > 2)
        .map(({ text, by }) => `${text} ${by}px`);
    });
}
