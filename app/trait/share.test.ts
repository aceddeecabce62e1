import { expect, test, vi } from "vitest";
import { share } from "@/platform/share";
import { iosToMini, wxMini } from "./share";

vi.mock("@/platform/share", () => ({ share: vi.fn(async () => "sent") }));

test("a card carries a cover only when it has one; a cover that is no picture sends nothing", async () => {
  await wxMini("电子对账单", "pages/x?a=1", "https://shop/#/pages/x?a=1");
  const [[card]] = vi.mocked(share).mock.calls as [[object]];
  expect(card).toMatchObject({ type: 5, miniProgram: { path: "pages/x?a=1", webUrl: "https://shop/#/pages/x?a=1" } });
  expect(card).not.toHaveProperty("imageUrl");

  vi.mocked(share).mockClear();
  vi.stubGlobal("fetch", async () => new Response("no picture"));
  vi.stubGlobal(
    "Image",
    class {
      decode = () => Promise.reject(new Error("no picture"));
    },
  );
  await iosToMini({} as never, "电子对账单", "https://shop/cover", "pages/x", "");
  expect(share).not.toHaveBeenCalled();
});
