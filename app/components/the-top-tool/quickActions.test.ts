/*
 * Checks which entries the plus menu offers and what the two scanning paths do after a scan.
 * Navigation, requests and the scanner are replaced by mocks, so a test sets what a scan and the
 * server give and then reads the calls to jump. Rights and the scan mode come from storage, which
 * is put back to a known state before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { jump } from "@/trait/navigation";
import { postByToken } from "@/trait/request";
import { _scan } from "@/trait/scanner";
import { removeStorageSync, setStorageSync } from "@/trait/storage";
import { act, quickActions, scanToSell, type QuickAction } from "./quickActions";

vi.mock("@/trait/navigation", async (original) => ({ ...(await original<object>()), jump: vi.fn() }));
vi.mock("@/trait/request", async (original) => ({ ...(await original<object>()), postByToken: vi.fn() }));
vi.mock("@/trait/scanner", async (original) => ({ ...(await original<object>()), _scan: vi.fn() }));

const titles = (isLy: boolean) => quickActions(isLy).map(({ title }) => title);

beforeEach(() => {
  // Drops recorded calls as well as prepared results, so that the call counts below start from
  // zero in every test.
  vi.resetAllMocks();
  ["rootList", "scanCodeMode"].forEach(removeStorageSync);
  setStorageSync("userType", 2);
});

test("the plus menu offers what the user may add", () => {
  expect(titles(false)).toEqual(["扫码登录", "关闭"]);
  setStorageSync("rootList", [{ name: "purchase_add" }]);
  expect(titles(false)).toEqual(["进货开单", "扫码登录", "关闭"]);
  // The stored list still holds purchase_add alone, yet user type 1 is offered all three bills and
  // goods.
  setStorageSync("userType", 1);
  expect(titles(true)).toEqual(["出库开单", "入库开单", "录商品", "扫码登录", "关闭"]);
});

/**
 * act reads nothing but op, so the other fields can be missing.
 */
const scanLogin = { op: "scan" } as QuickAction;

test("a PC's code is announced before the question whether it may sign in", async () => {
  vi.mocked(_scan).mockResolvedValue("a&b=c");
  vi.mocked(postByToken).mockResolvedValue({ ok: true, message: "" });
  act(scanLogin);
  // act gives back no promise to await, so the expectation is polled until the scan and the
  // request have gone through.
  await expect.poll(() => jump).toHaveBeenCalledWith("nt", "/pagesBase/login/confirmPc", { code: "a&b=c" });
  expect(postByToken).toHaveBeenCalledWith("/login/scan", { code: "a&b=c", op: "scan" });
});

test("a scan that failed or was refused opens nothing", async () => {
  // The first scan yields nothing; later ones yield "x", which the server then refuses.
  vi.mocked(_scan).mockResolvedValueOnce(undefined).mockResolvedValue("x");
  vi.mocked(postByToken).mockResolvedValue({ ok: false, message: "二维码已失效" });
  act(scanLogin);
  await expect.poll(() => _scan).toHaveBeenCalledOnce();
  expect(postByToken).not.toHaveBeenCalled();
  act(scanLogin);
  await expect.poll(() => postByToken).toHaveBeenCalledOnce();
  expect(jump).not.toHaveBeenCalled();
});

test("only the platform's scanner reads the code before the bill opens", async () => {
  await scanToSell();
  expect(jump).toHaveBeenLastCalledWith("nt", "/pagesSale/sale/sale", { isScan: 1 });
  setStorageSync("scanCodeMode", "wx");
  vi.mocked(_scan).mockResolvedValueOnce(undefined).mockResolvedValueOnce("6901234567892");
  await scanToSell();
  // The one call is still that of the first scanToSell, so the scan without a result has added
  // none.
  expect(jump).toHaveBeenCalledOnce();
  await scanToSell();
  expect(jump).toHaveBeenLastCalledWith("nt", "/pagesSale/sale/sale", { isScan: 1, scanResult: "6901234567892" });
});
