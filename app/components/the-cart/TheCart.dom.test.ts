/*
 * Mounts the cart over a list that the test owns and checks, tap by tap, how lines change, leave,
 * unfold or are copied. Requests and navigation are mocked, while storage and feedback are the
 * real modules: a question, toast or sheet appears as state on feedback, and the test answers it
 * there. Edits come back through onUpdate:list and change, so several tests compare both the
 * resulting list and the reported changes.
 */
import type { BillLine } from "@contract/bills";
import { flushPromises, mount } from "@vue/test-utils";
import { beforeEach, expect, test, vi } from "vitest";
import { ref } from "vue";
import { ENTRY } from "@/platform/screens";
import { feedback } from "@/trait/feedback";
import { seeHandBack } from "@/trait/handBacks";
import { setStorageSync } from "@/trait/storage";
import { installControls } from "../controls";
import TheCart from "./TheCart.vue";

/**
 * vi.mock is hoisted above the imports, so what its factories use has to be created by vi.hoisted;
 * a plain const would not be initialised yet.
 */
const getInfo = vi.hoisted(() => vi.fn());
const jump = vi.hoisted(() => vi.fn());
vi.mock("@/trait/request", async (original) => ({ ...(await original<object>()), getInfo }));
vi.mock("@/trait/navigation", async (original) => ({ ...(await original<object>()), jump }));

beforeEach(() => {
  vi.clearAllMocks();
  // feedback is shared by all tests here, and clearAllMocks does not touch it; a toast would
  // outlive its test.
  feedback.toast = undefined;
  setStorageSync("userType", "1");
  setStorageSync("sysCfg", { protectTime: 1, enable_serial: "1" });
});

const line = (uuid: string, fields: Partial<BillLine> = {}): BillLine => ({
  uuid,
  goods: 7,
  attr: -1,
  name: uuid,
  unit: 1,
  unitName: "箱",
  warehouse: 1,
  warehouseDis: "总仓",
  price: 9,
  discount: 100,
  discountprice: 9,
  nums: 1,
  total: 9,
  ...fields,
});

function show(lines: BillLine[], props: Partial<InstanceType<typeof TheCart>["$props"]> = {}) {
  const list = ref(lines);
  const view = mount(TheCart, {
    props: {
      chooseModule: "xs",
      ...props,
      list: list.value,
      "onUpdate:list": (now: BillLine[]) => {
        // Does the parent's part of v-model:list: without handing the new list back, the next tap
        // would still work on the old one.
        list.value = now;
        void view.setProps({ list: list.value });
      },
    },
    global: { plugins: [{ install: installControls }], provide: { [ENTRY as symbol]: { hooks: new Map() } } },
  });
  const tap = async (selector: string, at = 0) => {
    await view.findAll(selector)[at]!.trigger("click");
    // trigger waits for the redraw only; questions and requests go on in promises that have to
    // settle too.
    await flushPromises();
  };
  return {
    view,
    list,
    tap,
    async type(text: string) {
      await tap(".number-box input");
      await view.find(".van-dialog input").setValue(text);
      await tap(".van-dialog__confirm");
    },
    changes: () => (view.emitted("change") ?? []).map(([change]) => change),
  };
}

async function answer(yes: boolean) {
  expect(feedback.question?.content).toBe("确定要删除该商品吗？");
  feedback.question!.answer(yes);
  await flushPromises();
}

test("the last piece leaves only after a question; the rest is numbered anew", async () => {
  const { view, list, tap, changes } = show([line("a"), line("b"), line("c")]);
  await tap(".cart-nums");
  await tap(".number-minus");
  // One piece less would be 0, so the cart asks; a no leaves the quantity at 1.
  await answer(false);
  expect(list.value.map(({ nums }) => nums)).toEqual([1, 1, 1]);
  await tap(".number-minus");
  await answer(true);
  expect(list.value.map(({ uuid }) => uuid)).toEqual(["b", "c"]);
  expect(view.findAll(".mark").map((mark) => mark.text())).toEqual(["1", "2"]);
  expect(changes()).toEqual([{ type: "del", item: line("a"), nums: 0 }]);
});

test("where quantities may fall below zero, only a typed 0 asks", async () => {
  setStorageSync("sysCfg", { isCanNumsF: 1 });
  const { list, tap, type, changes } = show([line("a")]);
  await tap(".cart-nums");
  // With isCanNumsF the steps go 1, 0, -1 without a question.
  await tap(".number-minus");
  await tap(".number-minus");
  expect(list.value[0]).toMatchObject({ nums: -1, total: -9 });
  await type("-3");
  expect(list.value[0]).toMatchObject({ nums: -3, total: -27 });
  await type("-");
  expect(list.value[0]).toMatchObject({ nums: -3, total: -27 });
  await type("0");
  await answer(false);
  // Neither the lone minus nor the refused 0 is reported.
  expect(changes()).toMatchObject([0, -1, -3].map((nums) => ({ type: "changeNums", nums })));
});

test("serial numbers hold the quantity", async () => {
  const { list, tap } = show([line("a", { serial: "S1" })]);
  await tap(".cart-nums");
  for (const part of [".number-minus", ".number-plus", ".number-box input"]) {
    // Cleared before each tap, so that each part has to raise the toast itself.
    feedback.toast = undefined;
    await tap(part);
    expect(feedback.toast).toMatchObject({ title: "已设置串码无法进行此操作" });
  }
  expect(list.value[0]!.nums).toBe(1);
});

test("a price is typed without its discount", async () => {
  const { view, list, tap, changes } = show([line("a", { price: 10, discount: 90, nums: 3 })]);
  await tap(".cart-price");
  const dialog = view.findAll(".van-dialog").find((each) => each.text().includes("请输入价格"))!;
  expect(dialog.find("input").element.value).toBe("10");
  // 20 with a discount of 90 is 18, and three pieces make 54.
  await dialog.find("input").setValue("20");
  await dialog.find(".van-dialog__confirm").trigger("click");
  expect(list.value[0]).toMatchObject({ price: 20, discountprice: 18, total: 54 });
  expect(changes()).toMatchObject([{ type: "changePrice", item: { total: 54 }, nums: 0 }]);
});

test("a transfer shows no price to anybody", () => {
  const { view } = show([line("a")], { chooseModule: "db" });
  expect(view.find(".cart-money").text()).toBe("×1箱");
});

test("the parts of a package are asked for once, and stay folded after a failure", async () => {
  const list = [{ name: "杯子", price: 5, retail_spe: 6, nums: 2, unitName: "只" }];
  // The first answer fails, so the second tap asks again. Both lines are of goods 7, and the parts
  // fetched for one serve the other: three taps, two requests.
  getInfo.mockResolvedValueOnce(undefined).mockResolvedValue({ info: { list } });
  const { view, tap } = show([line("a", { is_package: 1 }), line("b", { is_package: "1" })]);
  await tap(".package-switch");
  expect(view.find(".package li").exists()).toBe(false);
  await tap(".package-switch");
  await tap(".package-switch", 1);
  expect(view.findAll(".package li").map((part) => part.text())).toEqual(Array(2).fill("杯子5.00 * 2只"));
  expect(getInfo).toHaveBeenCalledTimes(2);
});

test("a copy goes to the line editor and not into the list", async () => {
  // The way to the editor runs over a timer, so the clock is faked and moved on by 300 ms. Real
  // timers return before the checks, so a failed one leaves no fake clock behind.
  vi.useFakeTimers();
  const { list, tap } = show([line("a", { nums: 3 })], { isCanCopy: true, module: "sale", choosePerson: 5 });
  await tap(".cart-menu");
  expect(feedback.sheet?.labels).toEqual(["编辑", "复制", "删除"]);
  feedback.sheet!.choose(1);
  await vi.advanceTimersByTimeAsync(300);
  vi.useRealTimers();
  expect(seeHandBack("cartEditData")).toMatchObject({ uuidOld: "a", nums: 1 });
  expect(jump).toHaveBeenCalledWith("nt", "/pagesMain/goods/cartEdit", {
    chooseModule: "xs",
    choosePerson: 5,
    needChooseWare: "",
    type: "copy",
    saleType: "",
    module: "sale",
    line: "a",
  });
  expect(list.value).toHaveLength(1);
});
