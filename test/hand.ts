import { flushPromises, type DOMWrapper, type VueWrapper } from "@vue/test-utils";
import { expect, vi } from "vitest";
import TheDatetime from "../app/components/the-datetime/TheDatetime.vue";
import { billScreen } from "../app/config/billScreens";
import type { Address } from "../app/config/pages";
import { fromLink, toLink, type QueryValues } from "../app/platform/screens/address";
import { stack, type Entry } from "../app/platform/screens/stack";
import { feedback } from "../app/trait/feedback";
import { handOver, type PickKey } from "../app/trait/handBacks";
import { allAnswered } from "../app/trait/openQuestions";
import type { BillKind } from "../contract/bills";
import { drawScreen } from "./drawnBill";

/** A hand on drawn screens: it taps and types on the one on top, by the words that are read there. */

const soon = { interval: 1, timeout: 30_000 };
const views = new Map<Entry, VueWrapper>();
const top = () => views.get(stack.top()!)!;
let opening = Promise.resolve();

/** In place of `jump`: what a tap opens is drawn above. */
export function open(address: Address, query?: QueryValues): true {
  const { query: texts } = fromLink(toLink(address, query));
  opening = drawScreen(address, texts).then(({ entry, view }) => void views.set(entry, view));
  return true;
}

/** All that was tapped or typed has had its effect. */
async function settled() {
  await flushPromises();
  await opening;
  await allAnswered();
  await vi.waitFor(() => expect(feedback.loading).toBeUndefined(), soon);
  await flushPromises();
}

/** Where these words stand; `at` counts from the top. */
async function seen(selector: string, words: string, at = 0) {
  const found = () =>
    top()
      .findAll(selector)
      .filter((each) => each.text().includes(words))[at];
  await vi.waitFor(() => expect(found(), words).toBeDefined(), soon);
  return found()!;
}
/** Other captions may hold the same words, but do not begin with them. */
async function row(caption: string) {
  const isMeant = (each: DOMWrapper<Element>) => each.text().trim().startsWith(caption);
  const found = () => top().findAll(".van-cell, .settle-fields > *, .count-row").find(isMeant);
  await vi.waitFor(() => expect(found(), caption).toBeDefined(), soon);
  return found()!;
}

async function tapOn(target: DOMWrapper<Element>) {
  (document.activeElement as HTMLElement | null)?.blur();
  await target.trigger("click");
  await settled();
}
export const tap = async (words: string, at?: number) => tapOn(await seen("button, .tap", words, at));
export const turn = async (caption: string) => tapOn((await row(caption)).find(".van-switch, .van-checkbox"));

/** Key by key, as what is due follows each of them. The field keeps the focus until another one is used. */
export async function type(caption: string, text: string) {
  const field = (await row(caption)).find<HTMLInputElement>("input, textarea");
  field.element.focus();
  await flushPromises(); // a number field is empty by now
  for (const key of text.split("").keys()) await field.setValue(text.slice(0, key + 1));
  await settled();
}

/** Taps a row that leads on. */
export const press = async (caption: string) => tapOn((await row(caption)).find("input, textarea"));
export async function chooseFromSheet(label: string) {
  await vi.waitFor(() => expect(feedback.sheet?.labels).toContain(label), soon);
  feedback.sheet!.choose(feedback.sheet!.labels.indexOf(label));
  await settled();
}
/** Taps a row, and one of the words that it offers. */
export async function choose(caption: string, label: string) {
  await press(caption);
  await chooseFromSheet(label);
}

export async function agree() {
  await vi.waitFor(() => expect(feedback.question).toBeDefined(), soon);
  feedback.question!.answer(true);
  await settled();
}

/** Comes back from the lists of records with one of each. */
export async function pick(records: Partial<Record<PickKey, number>>) {
  for (const [key, id] of Object.entries(records)) handOver(key as PickKey, { id, name: key });
  stack.showAgain();
  await settled();
}

export async function date(time: string) {
  top().findComponent(TheDatetime).vm.$emit("confirm", time);
  await settled();
}

/** On a bill with two lists of goods, `list` is the one that they go to. */
export async function scan(code: string, list?: number) {
  await tap("扫码添加", list);
  await vi.waitFor(() => expect(feedback.scan).toBeDefined(), soon);
  feedback.scan!(code);
  await settled();
}

/** Picks goods from the list, and sets them up in their drawer. */
export async function chooseGoods(name: string, setUp: () => Promise<unknown>) {
  await tap("选择商品");
  await tapOn((await seen(".goods-row", name)).find(".van-button"));
  await setUp();
  await tap("完成");
  await tap("下一步");
}

/** Opens a line of goods, and confirms what is changed there. */
export async function edit(name: string, change: () => Promise<unknown>) {
  await tapOn((await seen(".cart-line", name)).find(".cart-text"));
  await change();
  await tap("完成");
}

export async function remove(name: string) {
  await tapOn((await seen(".cart-line", name)).find(".cart-menu"));
  await chooseFromSheet("删除");
  await agree();
}

/** Opens a new bill. */
export async function begin(kind: BillKind) {
  open(billScreen(kind));
  await settled();
  await seen(".van-cell", "单据日期");
  await settled();
}

/** Taps the save of a new bill, and waits for what it tells. */
export async function trySave() {
  feedback.toast = undefined;
  await tapOn(top().find("footer .van-button--primary"));
  await vi.waitFor(() => expect(feedback.toast ?? feedback.question).toBeDefined(), soon);
}

/** Saves a new bill, and leaves it. */
export async function save() {
  await trySave();
  expect(feedback).toMatchObject({ question: undefined, toast: { icon: "success" } });
  leave();
}

/** Whatever is open. */
export const leave = () => void stack.back(stack.view.screens.length);
