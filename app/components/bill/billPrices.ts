import type { PricedLine } from "@contract/replies/goods";
import { nextTick, watch } from "vue";
import { _err } from "@/trait/feedback";
import { amountOf, dealOf, isOfOtherDeal, markPreset, personOf, type Bill } from "@/trait/logic/form";
import { getChooseInfo, isHideLinePrice } from "@/trait/logic/global";
import { attrKeyOf, lineFigures, paidCost, priceOfUnit, takePreset } from "@/trait/logic/goods";
import { holdSaves } from "@/trait/openQuestions";
import { getInfo } from "@/trait/request";

/**
 * Prices that the application gave a bill's lines are those of its partner and its type of sale, also when these are
 * picked after the goods. A line on which somebody has typed anything stays as he saw it.
 */
export function useBillPrices(bill: Bill, saleType: () => string) {
  const code = bill.curModule;
  const { chooseType } = getChooseInfo(code);
  const figures = lineFigures(code, "cart");
  const deal = () => dealOf(code, saleType(), personOf(bill));
  const ofOtherDeals = () => bill.chooseGoodsList.filter((line) => isOfOtherDeal(paidCost(line), deal()));

  let isTaking = false;
  /** What the new prices leave no room for, told with them. */
  let cut: string | undefined;
  /** Deals whose prices are on their way: a save waits for that answer, and asks for no second one. */
  const coming = new Set<string>();

  /** false when there is no answer, or when amounts are others now: those have to be seen before they are saved. */
  async function price(asked: string): Promise<boolean> {
    const lines = ofOtherDeals().map((line) => ({
      uuid: line.uuid,
      unit: line.unit,
      attr: attrKeyOf(line),
      goods: line.goods,
    }));
    const tab = lines.map(({ goods, attr, unit }): PricedLine => ({ goods, attr, unit }));
    const query = { type: chooseType, saleType: saleType(), person: personOf(bill), tab: JSON.stringify(tab) };
    const reply = await getInfo("/goods/getLinePrices", query, { errText: "价格获取失败，请重试" });
    coming.delete(asked);
    // Another partner is asked about by now.
    if (bill.isLeft || deal() !== asked) return true;
    if (!reply) return false;

    const waiting = ofOtherDeals();
    let isChanged = false;
    isTaking = true;
    cut = undefined;
    for (const [at, { uuid, unit }] of lines.entries()) {
      const line = waiting.find((each) => each.uuid === uuid && each.unit === unit);
      if (!line) continue;
      const before = amountOf(line);
      const start = priceOfUnit({ chooseType, saleType: saleType() }, reply.info[at]!);
      takePreset(figures, line, start, asked);
      isChanged ||= amountOf(line) !== before;
    }
    await nextTick(); // the bill's sums follow
    isTaking = false;
    const messages = [];
    if (isChanged && !isHideLinePrice(code)) messages.push("商品价格已更新，请核对金额");
    if (cut) messages.push(cut);
    if (messages.length) _err(messages.join("\n"));
    return !messages.length;
  }

  /** Also after a question that had no answer. */
  function askAnew() {
    const asked = deal();
    if (bill.state !== "ready" || bill.isSaved || coming.has(asked) || !ofOtherDeals().length) return;
    coming.add(asked);
    holdSaves(price(asked), bill.screen);
  }
  const waiting = () => [bill.state, deal(), ...ofOtherDeals().map(({ uuid }) => uuid)].join();
  watch(waiting, askAnew);

  return {
    askAnew,
    /** The bill's sums change because its lines get the prices of another deal. */
    isTaking: () => isTaking,
    tellCut(message: string | undefined) {
      cut = message;
    },
    /** The bill was made from one of the other side, with the prices of the goods. */
    takeLoaded() {
      for (const line of bill.chooseGoodsList) {
        line.whole = undefined;
        markPreset(line, deal());
      }
    },
  };
}
