import { sub } from "@contract/decimal";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBill, type BillOnPhone } from "../../../test/billOnPhone";
import { chooser } from "../../../test/bills";
import {
  openCompany,
  pricedWithTax,
  roads,
  taxed,
  type Company,
  type Road,
  type Settings,
  type Stored,
} from "../../../test/company";

let company: Company;
beforeAll(async () => {
  company = await openCompany();
});
afterAll(() => company?.close());

/** Chance that is the same every time; quantities have so many places. */
interface Walk {
  below: (most: number) => number;
  places: number;
  decided: Settings;
}
const cents = ({ below }: Walk, most: number) => (1 + below(most)) / 100;

/** Counts the lines up, down, and to some of each; to all of each when nothing is to be left. */
async function takeSome(bill: BillOnPhone, { below, places }: Walk, isLast = false): Promise<boolean> {
  const whole = bill.lines().map(({ nums }) => Number(nums));
  const some = whole.map((nums) => below(Math.round(nums * 10 ** places) + 1) / 10 ** places);
  if (!some.some(Boolean)) some[0] = whole[0]!;
  const taken = isLast ? whole : some;
  for (const counted of [whole.map((nums) => nums + 1), whole.map(() => 1), taken]) {
    for (const [at, nums] of counted.entries()) await bill.count(nums, at);
  }
  for (let at = taken.length - 1; at >= 0; at--) if (!taken[at]) await bill.remove(at);
  return taken.every((nums, at) => nums === whole[at]);
}

/**
 * Delivers or returns a bill in up to three parts, which together cost what was agreed for it; some are approved at once,
 * others wait until all are there.
 */
async function takeInParts({ to, flag }: Road, id: number, agreed: number, walk: Walk): Promise<Stored> {
  const parts: Stored[] = [];
  const waiting: number[] = [];
  for (let isAll = false; !isAll;) {
    const rest = parts.reduce((left, { actual }) => sub(left, actual), agreed);
    const bill = await openBill(to, { id: String(id), [flag]: "" });
    expect(bill.due(), "for all that is left").toBe(rest);
    isAll = await takeSome(bill, walk, parts.length === 2);
    if (isAll) expect(bill.due(), "for all that is left, counted again").toBe(rest);
    else expect(bill.due(), "for a part").toBeLessThanOrEqual(rest);
    const auto_auditing = String(walk.below(2));
    await company.decide({ ...walk.decided, auto_auditing });
    const part = await company.save(to, bill);
    parts.push(part);
    if (auto_auditing === "0") waiting.push(part.id);
  }
  await company.decide(walk.decided);
  for (const part of waiting) await company.approve(to, part);
  return parts[0]!;
}

const settings: Settings[] = [{}, taxed, pricedWithTax].flatMap((taxes) => [
  { ...taxes, num_decimal_digits: "2" },
  { ...taxes, num_decimal_digits: "4" },
]);

test.each(settings)("whatever is sold, delivered, returned and copied: %j", async (decided) => {
  await company.decide(decided);
  const places = Number(decided.num_decimal_digits);
  const walk = { below: chooser(41).below, places, decided };
  for (const side of [0, 1, 0, 1, 0, 1]) {
    const shop = company.openShop();
    const goods = Array.from({ length: 1 + walk.below(3) }, () => ({
      nums: (1 + walk.below(20 * 10 ** places)) / 10 ** places,
      price: cents(walk, 5000),
    }));
    const order = roads.delivery[side]!;
    const ordered = await shop.deal(order.from, goods, walk.below(2) ? cents(walk, 9000) : undefined);
    const delivered = await takeInParts(order, ordered.id, ordered.agreed, walk);
    await takeInParts(roads.return[side]!, delivered.id, Number(delivered.actual), walk);

    const { to, flag } = roads.copy[side]!;
    const copy = await openBill(to, { id: String(delivered.id), [flag]: "" });
    expect(copy.due(), "for a copy").toBe(Number(delivered.actual));
    await takeSome(copy, walk);
    expect(copy.due(), "for a part of a copy").toBeLessThanOrEqual(Number(delivered.actual));
    await company.save(to, copy);

    const bill = await shop.newBill(to);
    for (const [at, { nums, price }] of goods.entries()) {
      const code = `${at}${shop.code}`;
      shop.make({ code, buy: String(price), sell: String(price) });
      await bill.scan(code);
      await bill.count(nums, at);
    }
    if (walk.below(2)) await bill.agree(cents(walk, 9000));
    const sold = await company.save(to, bill);
    await takeInParts(roads.return[side]!, sold.id, Number(sold.actual), walk);
  }
});
