/*
 * Tells what goods cost in a deal with a partner: by named reference prices, for the lines of a
 * bill, or for a goods and each of its items. `dealOf` first settles kind and partner of the deal,
 * `ask` then works out the prices for one goods, item and unit, and small shapers build the reply.
 * Prices pass through `show` or a check of the user's rights on the way out, so a new one needs
 * the same.
 */
import { lineTells, sideOf } from "../../contract/codes";
import type { AllReference, ItemReference, PricedLine, Reference } from "../../contract/replies/goods";
import type { Call } from "../calls/call";
import { idOf, jsonOf } from "../calls/fields";
import { isGranted } from "../calls/grants";
import { priceShower, seesPrice, type PriceShower } from "../calls/hiddenPrices";
import { hides } from "../calls/tells";
import type { Db } from "../db/database";
import { dealPrices, partnerPrices, showGrade, unitIn, type Deal, type PartnerPrices } from "./prices";
import { findGoods, type Prices, type StoredGoods } from "./store";

/** What a partner pays is told only to those who may see him. */
export function dealOf({ db, user, fields }: Call, type = fields.type): Deal {
  // A missing type, or one that is no number, becomes 0.
  const chooseType = Number(type) || 0;
  const person = idOf(fields, "person");
  const partner = sideOf(chooseType) === "purchase" ? "supplier" : "customer";
  // A partner whom the user may not see is dropped without a refusal. The deal then goes on as one
  // without a partner, so prices still come but none of his own.
  const isSeen = person && isGranted(db, user, partner, person);
  return { chooseType, saleType: fields.saleType || "xs", person: isSeen ? person : null };
}

/** The item that a look-up names: none, or -1, where the goods is chosen without one. */
export const itemOf = (attr: string | undefined) => (!attr || attr === "-1" ? "" : attr);

/** Prices that a sale to this partner can be oriented by, each with its name. */
function referenceList(call: Call, deal: Deal, prices: Prices, { last, grade }: PartnerPrices) {
  // Shorter column names go first, so that a level ending in 10 comes after one ending in 9, which
  // plain text order would turn round.
  const levels = call.db.all<{ level: keyof Prices; name: string }>(
    "SELECT level, name FROM price_level ORDER BY length(level), level",
  );
  const isBuying = sideOf(deal.chooseType) === "purchase";
  const selling = [
    { name: "批发价", val: prices.sell },
    { name: "零售价", val: prices.retail },
    ...levels.map(({ level, name }) => ({ name, val: prices[level] })),
  ];
  const seesSale = seesPrice(call.user, "sale");
  const entries: { name: string; val?: string }[] = [];
  // The last price goes by the right that belongs to this kind of deal. Grade and selling prices
  // go by the sale right, and the buying price by the cost right, so a user can get any part of
  // the list.
  if (seesPrice(call.user, lineTells(deal.chooseType)))
    entries.push({ name: isBuying ? "最近进价" : "最近售价", val: last?.price });
  if (seesSale) entries.push({ name: "等级价", val: grade?.gradePrice });
  if (!hides(call.user, "cost")) entries.push({ name: "进货价", val: prices.buy });
  if (seesSale) entries.push(...selling);
  // Prices that are missing, empty or "0" are left out. With no last price, sell "12" and retail
  // "0", just the entry for "12" remains of these.
  return entries.flatMap(({ name, val }) => (val && val !== "0" ? [{ name, val }] : []));
}

/**
 * Unit first, then prices in that unit, then what the partner gets: `partnerPrices` builds on the
 * prices worked out before it, so the steps cannot be swapped.
 */
function ask(db: Db, stored: StoredGoods, deal: Deal, unit: string | undefined, item: string) {
  const asked = unitIn(stored, unit);
  const prices = dealPrices(db, stored, deal, asked, item);
  return { prices, partner: partnerPrices(db, stored, deal, { unit: asked, item, prices }) };
}

const listPrices = (show: PriceShower, { buy, sell, retail }: Prices) => ({
  buy: show(buy, "cost"),
  sell: show(sell, "sale"),
  retail: show(retail, "sale"),
});

/**
 * Without an earlier price `last` is empty text, not "0", so that it cannot be read as given for
 * nothing.
 */
const simplePrices = (show: PriceShower, { chooseType }: Deal, { prices, partner }: ReturnType<typeof ask>) => ({
  last: partner.last ? show(partner.last.price, lineTells(chooseType)) : "",
  ...showGrade(show, partner.grade),
  ...listPrices(show, prices),
});

export function referencePrices(call: Call): Reference {
  const { db, fields } = call;
  const deal = dealOf(call);
  // The field can say -1 for a goods without an item, so it has to go through `itemOf` before any
  // price is looked up.
  const found = ask(db, findGoods(db, idOf(fields)), deal, fields.unit, itemOf(fields.attr));
  return {
    list: referenceList(call, deal, found.prices, found.partner),
    simple: simplePrices(priceShower(call.user), deal, found),
  };
}

/** What each line of a bill costs a partner, in the order of the lines. */
export function linePrices(call: Call): Reference["simple"][] {
  const { db, fields } = call;
  const deal = dealOf(call);
  // Deal and rights are the same for the whole bill and are read once, outside the loop over its
  // lines.
  const show = priceShower(call.user);
  return jsonOf<PricedLine[]>(fields, "tab", []).map(({ goods, attr, unit }) => {
    // `idOf` reads from a set of text fields, so the id from the JSON is wrapped as one.
    const stored = findGoods(db, idOf({ id: String(goods) }));
    // Lines come from JSON and may lack unit or item or hold them as numbers. Both are made text,
    // with empty text for nothing.
    return simplePrices(show, deal, ask(db, stored, deal, String(unit ?? ""), itemOf(String(attr ?? ""))));
  });
}

export function allReferences(call: Call): AllReference {
  const { db, fields } = call;
  const deal = dealOf(call);
  const stored = findGoods(db, idOf(fields, "goodsId"));
  const show = priceShower(call.user);
  // `isLastPrice` says whether there was an earlier price, apart from `choosePrice`, which goes
  // through `show` for the user's rights.
  const pricesFor = (item: string): ItemReference => {
    const { prices, partner } = ask(db, stored, deal, fields.unit, item);
    const { last, grade } = partner;
    return {
      ...listPrices(show, prices),
      isLastPrice: last ? 1 : 0,
      choosePrice: last ? show(last.price, lineTells(deal.chooseType)) : "",
      lastPriceDay: last?.day ?? "",
      ...showGrade(show, grade),
    };
  };
  // The goods without an item stands at the top, its items follow in their stored order. Each
  // needs a round of look-ups: three items make four.
  return { ...pricesFor(""), attrList: stored.items.map(({ nod }) => ({ nod, id: nod, ...pricesFor(nod) })) };
}
