/*
 * Lets the chooser's picks outlive a reload, by handing `keepForm` an object of getters and
 * setters over the chooser's own state. Open price questions are kept as line ids and asked anew.
 */
import { markRaw } from "vue";
import { keepForm } from "@/trait";
import { priceOfAllReference, priceOfItem, type Choice, type Selection } from "@/trait/logic/goods";
import type { Chooser } from "./chooser";
import { askPrices } from "../drawers/drawerLookups";

/** Keeps what is ticked and counted in the chooser. */
export function keepChosen(chooser: Chooser) {
  const { selection, directAddArr } = chooser;
  const choices = () => selection.flatMap((chosen) => chosen.choices);

  /** The question for this price went with the page. */
  function askAgain(choice: Choice) {
    const { line, id } = choice;
    void chooser.startPrice(choice, async () => {
      const reply = await askPrices(chooser, line);
      // A failed answer passes through as undefined, which leaves the price open; a line without
      // an item id takes the price of the goods.
      if (!reply || !id) return reply && priceOfAllReference(chooser, reply);
      return priceOfItem(chooser, reply, line.attr) ?? { price: 0 };
    });
  }

  const chosen = {
    get selection() {
      return selection;
    },
    set selection(kept: Selection) {
      // Pushed into the existing array, because the chooser's totals and lines watch that one.
      selection.push(...kept.map((each) => ({ ...each, goods: markRaw(each.goods) })));
    },
    get unpriced() {
      // The question is a function, so the line's uuid stands for it.
      return choices().flatMap(({ findPrice, line }) => (findPrice ? [line.uuid] : []));
    },
    set unpriced(uuids) {
      // Finds lines by uuid, so the selection must be back before this is assigned.
      choices()
        .filter(({ line }) => uuids.includes(line.uuid))
        .forEach(askAgain);
    },
    get counted() {
      return [...directAddArr];
    },
    set counted(ids) {
      for (const id of ids) directAddArr.add(id);
    },
  };
  keepForm({ chosen });
}
