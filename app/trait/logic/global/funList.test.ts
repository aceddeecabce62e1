import { beforeEach, expect, test, vi } from "vitest";
import { feedback } from "../../feedback";
import { jump } from "../../navigation";
import { removeStorageSync, setStorageSync } from "../../storage";
import { funJump, getAlList, getFunList } from "./funList";

vi.mock("../../navigation", async (original) => ({ ...(await original<object>()), jump: vi.fn() }));

const holds = (...codes: string[]) =>
  setStorageSync(
    "rootList",
    codes.map((name) => ({ name })),
  );
const names = (list: { name: string }[]) => list.map(({ name }) => name).join(" ");

beforeEach(() => {
  vi.mocked(jump).mockClear();
  setStorageSync("userType", 2);
  removeStorageSync("funList");
  removeStorageSync("sysCfg");
});

test("companies that say 出库 and 入库 find their words in the catalogue", () => {
  expect(names(getFunList()[0]!.list)).toBe("销售订单 销售 销售退货 商品 客户 储值");
  setStorageSync("sysCfg", { isCanLy: "1" });
  expect(names(getFunList())).toBe("销售 进货 库存 财务 其他查询");
  expect(names(getFunList()[0]!.list)).toBe("出库订单 出库 出库退货 商品 客户 储值");
  expect(names(getFunList()[1]!.list)).toBe("入库订单 入库 入库退货 供应商");
});

test("the home page starts with what the user may open", () => {
  holds("sale_form", "customer_form");
  expect(names(getAlList())).toBe("销售 客户");
  setStorageSync("funList", []);
  expect(names(getAlList())).toBe("销售 客户");
  setStorageSync("userType", 1);
  expect(names(getAlList())).toBe("销售 进货 商品 销售退货 客户 库存查询 客户欠款 供应商");
});

test("a stored choice keeps its order and speaks the company's present words", () => {
  holds();
  const [sale, purchase] = getFunList();
  setStorageSync("funList", [purchase!.list[1], { name: "旧功能", icon: "", page: "" }, sale!.list[2], sale!.list[4]]);
  setStorageSync("sysCfg", { isCanLy: 1 });
  expect(names(getAlList())).toBe("入库 旧功能 出库退货 客户");
  expect(getAlList(true)).toEqual([]);
});

test("a function opens its list, its editor for who may only add, or nothing", () => {
  const sale = getFunList()[0]!.list[1]!;
  holds("sale_form");
  funJump(sale);
  holds("sale_add");
  funJump(sale);
  expect(vi.mocked(jump).mock.calls).toEqual([
    ["nt", "/pagesSale/sale/lists"],
    ["nt", "/pagesSale/sale/sale"],
  ]);
  holds("customer_form");
  funJump(sale);
  expect(jump).toHaveBeenCalledTimes(2);
  expect(feedback.toast?.title).toBe("抱歉您无此功能权限");
});
