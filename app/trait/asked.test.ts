/*
 * Plays two days of one remembered question: an answer in the evening, then a failed request the
 * next morning. Each call of the helper below stands for a screen that opens and starts from what
 * was stored.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { useAsked } from "./asked";
import { getDateTime } from "./dateTime";
import { feedback } from "./feedback";

const server = vi.fn<typeof fetch>();
const answerWith = (body: unknown) => server.mockImplementation(async () => new Response(JSON.stringify(body)));

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", server);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const sales = () => useAsked("/index/count", { isRemembered: true, period: () => getDateTime("nyr") });

test("the next start begins with the last figures, and knows when they are yesterday's", async () => {
  vi.setSystemTime("2026-03-01T20:00:00");
  answerWith({ state: "success", info: { sales: "80.00" } });
  await sales().ask();
  expect(sales()).toMatchObject({ info: { sales: "80.00" }, state: "ready", isOfNow: true });

  // Opened while it is still the first day, so it has to notice the new day when it asks again.
  const open = sales();
  vi.setSystemTime("2026-03-02T08:00:00");
  server.mockRejectedValue(new TypeError("no route"));
  await open.ask();
  for (const asked of [open, sales()]) expect(asked).toMatchObject({ info: { sales: "80.00" }, isOfNow: false });
  expect(open.problem).toBe("您的网络开小差了");
  // The question is asked quietly: its failure is left in problem for the screen to show.
  expect(feedback.toast).toBeUndefined();
});
