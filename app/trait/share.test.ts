/*
 * Checks that the different ways of sending a card reach the platform's `share` within the same
 * call as the tap. The mocked `share` records its requests, and each case must yield exactly one,
 * alike but for the cover.
 */
import { expect, test, vi } from "vitest";
import { share } from "@/platform/share";
import { iosToMini, sendCard, wxMini } from "./share";

vi.mock("@/platform/share", () => ({ share: vi.fn(async () => "sent") }));

const title = "电子对账单";
const path = "pages/x?a=1";
const webUrl = `/#/${path}`;
const imageUrl = "https://shop/cover";

test.each([
  ["a card", () => wxMini(title, path, webUrl, imageUrl), { imageUrl }],
  ["a card without a cover", () => wxMini(title, path, webUrl), {}],
  ["a card on an iPhone", () => iosToMini({} as never, title, imageUrl, path, webUrl), { imageUrl }],
  ["a bill or a statement", () => sendCard({ title, path, imageUrl }), { imageUrl }],
])("%s is handed over within the tap", (_, tap, cover) => {
  vi.mocked(share).mockClear();
  // Not awaited: had the code waited for something before `share`, the list of calls would still
  // be empty here.
  void tap();
  const miniProgram = { id: "", path, type: 0, webUrl };
  expect(vi.mocked(share).mock.calls).toEqual([
    [{ provider: "weixin", scene: "WXSceneSession", type: 5, title, miniProgram, ...cover }],
  ]);
});
