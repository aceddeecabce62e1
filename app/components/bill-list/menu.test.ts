import type { BillKind } from "@contract/bills";
import type { ListedBill } from "@contract/replies/listedBills";
import { beforeEach, expect, test, vi } from "vitest";
import { jump } from "@/trait/navigation";
import { removeStorageSync, setStorageSync } from "@/trait/storage";
import { stepsFor } from "./menu";

vi.mock("@/trait/navigation", async (original) => ({ ...(await original<object>()), jump: vi.fn() }));

const allRights = ["gather_add", "payment_add", "sale_add", "sale_form", "purchase_add"];
const hold = (codes: string[]) =>
  setStorageSync(
    "rootList",
    codes.map((name) => ({ name })),
  );
const bill = (approved: 0 | 1, paid?: number, state?: number): ListedBill => ({
  id: 7,
  number: "1",
  time: "",
  data: "",
  type: { nod: approved, name: "" },
  ...(paid !== undefined && { billtype: { nod: paid, name: "" } }),
  ...(state !== undefined && { state }),
});
const names = (kind: BillKind, row: ListedBill) =>
  stepsFor(kind, row)
    .map(({ name }) => name)
    .join(" ");

beforeEach(() => {
  vi.mocked(jump).mockClear();
  setStorageSync("userType", 2);
  setStorageSync("sysCfg", { isCanPurchasePrint: 1 });
  removeStorageSync("printMode");
  hold(allRights);
});

test.each<[BillKind, ListedBill, string]>([
  ["sale", bill(0, 0), ""],
  ["sale", bill(1, 0), "收款 打印"],
  ["sale", bill(1, 1), "收款 打印"],
  ["sale", bill(1, 2), "打印"],
  ["sale", bill(0, 3), ""],
  ["reSale", bill(1, 0), "打印"],
  ["purchase", bill(0, 0), ""],
  ["purchase", bill(1, 0), "付款 打印"],
  ["rePurchase", bill(1, 0), ""],
  ["sor", bill(1, undefined, 1), "转销售 转销售记录"],
  ["sor", bill(1, undefined, 2), "转销售记录"],
  ["sor", bill(0, undefined, 0), ""],
  ["bor", bill(1, undefined, 0), "转进货 转进货记录"],
  ["allocation", bill(1), ""],
])("%s %o offers: %s", (kind, row, offered) => expect(names(kind, row)).toBe(offered));

test("steps that open another kind of bill need its right, printed purchases a setting", () => {
  hold([]);
  setStorageSync("sysCfg", {});
  expect(names("sale", bill(1, 0))).toBe("打印");
  expect(names("purchase", bill(1, 0))).toBe("");
  expect(names("sor", bill(1, undefined, 0))).toBe("");
  expect(names("bor", bill(1, undefined, 0))).toBe("");
});

test("compatible printing has its own screen, except for sales", () => {
  setStorageSync("printMode", "jr");
  for (const kind of ["sale", "reSale"] as const) stepsFor(kind, bill(1, 2))[0]!.run();
  expect(vi.mocked(jump).mock.calls).toEqual([
    ["nt", "/pagesBase/print/new", { module: "sale", id: 7 }],
    ["nt", "/pagesBase/print/connect", { module: "reSale", id: 7 }],
  ]);
});
