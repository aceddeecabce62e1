import type { Page } from "playwright-core";
import { pullDown } from "./pullDown";

const LAYER = ".layer:not(.below)";
/** "0", "0.00元", "总收入 (0)", but not the zeros of 10.00, 2026-10-20 or 12:00. */
const ZERO = /(?<![\d.:-])0(\.0+)?(?![\d.:-])/;
const SYMBOL_ALONE = /[￥¥](?!\s*-?\d)/;
const NOBODY = /“”/;
/** Buttons that need to know what is stored. */
const DEED = /^(保存.*|反?审核|立即发送|确认结算)$/;

/** Figures with their captions; or one thing that is stored, with its fields and buttons. */
export type Shows = "figures" | "stored";

/** What a screen says, what of it nobody can know without an answer, and whether it tells that one is missing. */
export async function readScreen(page: Page, shows: Shows) {
  const layer = page.locator(LAYER);
  const text = await layer.innerText();
  const lines = text.split("\n").map((line) => line.trim());
  const untrue = lines.filter((line) => ZERO.test(line) || NOBODY.test(line));
  if (SYMBOL_ALONE.test(text)) untrue.push("￥ alone");

  const buttons = await layer.locator("button:enabled:visible").allInnerTexts();
  for (const button of buttons) if (DEED.test(button.trim())) untrue.push(`button ${button.trim()}`);

  const fields = layer.locator(":is(input, textarea, [role=switch], [role=radio], [role=checkbox]):visible");
  if (shows === "stored" && (await fields.count())) untrue.push(`${await fields.count()} fields`);

  return {
    lines: lines.filter(Boolean),
    untrue: [...new Set(untrue)],
    isLoading: (await page.locator(":text('加载中'):visible").count()) > 0,
    hasFailed: /重新加载|下拉刷新/.test(text),
  };
}

/** As a person does it: by the button, and where a list says so by a pull. */
export async function loadAgain(page: Page, settled: () => Promise<void>) {
  const button = page.locator(LAYER).getByText("重新加载", { exact: true });
  if (await button.count()) {
    await button.first().tap();
    await settled();
  }
  if (await page.locator(LAYER).getByText("下拉刷新").count()) {
    await pullDown(page);
    await settled();
  }
}

/**
 * Notes where everything stands that can be seen: texts, pictures, fields and buttons. The function that this gives
 * tells what has moved since, by more than 2 px. What is gone has been replaced.
 */
export async function notePlaces(page: Page) {
  const places = await page.evaluateHandle((layer) => {
    const hasOwnText = ({ childNodes }: Element) =>
      [...childNodes].some((node) => node.nodeType === Node.TEXT_NODE && node.textContent!.trim());
    return [...document.querySelectorAll(`${layer} :not(svg *)`)]
      .filter((element) => element.matches("button, svg, :not(:has(*))") || hasOwnText(element))
      .filter((element) => {
        const { top, bottom, width, height } = element.getBoundingClientRect();
        return width > 0 && height > 0 && bottom > 0 && top < innerHeight && element.checkVisibility();
      })
      .map((element) => ({ element, text: element.textContent, top: element.getBoundingClientRect().top }));
  }, LAYER);
  return async () => {
    const moves = await places.evaluate((all) => {
      if (!all.length) return ["nothing was seen"];
      return all
        .filter(({ element }) => element.checkVisibility())
        .map(({ element, text, top }) => ({
          name: text || element.getAttribute("placeholder") || element.tagName,
          by: Math.round(element.getBoundingClientRect().top - top),
        }))
        .filter(({ by }) => Math.abs(by) > 2)
        .map(({ name, by }) => `${name}: ${by} px`);
    });
    return [...new Set(moves)];
  };
}
