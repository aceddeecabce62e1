import { billFacts, type BillKind } from "../contract/bills";
import type { Db } from "../server/db/database";
import { trader } from "./bills";
import type { Ask } from "./client";
import * as hand from "./hand";

/** Goods and records for one kind of bill, and for each record another one, `wrong`, that may be picked by mistake. */
export async function openShop(db: Db, ask: Ask, kind: BillKind) {
  const shop = trader(db, ask);
  const { unit, add } = shop;
  const nameOf = (table: string, id: number) =>
    db.get<{ name: string }>(`SELECT name FROM ${table} WHERE id = ?`, id)!.name;
  const gpType = { type: kind === "otGather" ? 1 : 2 };
  const costtype = add("costtype", { type: billFacts(kind).partner === "supplier" ? 2 : 1 });
  const box = add("unit");

  function make(word: string) {
    const name = `${word}${unit}`;
    const goods = shop.goods({ name, code: name, buy: "5", sell: "5", retail: "6", open_multi_unit: 1 });
    db.insert("goods_unit", { goods, slot: 1, unit: box, ratio: "12" });
    return { goods, name };
  }
  const tea = make("茶");
  const cup = make("杯");

  const wrong = {
    customer: add("customer", { salesman: add("salesman", { is_stop: 1 }), contacts: "别人", add: "别处" }),
    supplier: add("supplier"),
    account: add("account"),
    warehouse: add("warehouse"),
    towarehouse: add("warehouse"),
    salesman: add("salesman", { is_stop: 1 }),
    gpType: add("gp_type", gpType),
  };
  // Each partner has prices and stored value of his own, owes something, and has paid something ahead.
  const partners = [
    { price: 4.5, nums: 4, ahead: 20, stored: 8, of: { customer: shop.customer, supplier: shop.supplier } },
    { price: 4, nums: 3, ahead: 10, stored: 10, of: { customer: wrong.customer, supplier: wrong.supplier } },
  ];
  for (const { price, nums, ahead, stored, of } of partners) {
    const lines = [tea, cup].map(({ goods }) => ({ goods, price, nums }));
    await shop.receive(ahead, of);
    await shop.post("purchase", lines, of);
    await shop.post("sale", lines, of);
    await shop.settle("store", stored, of);
  }
  return {
    ...shop,
    kind,
    partner: billFacts(kind).partner ?? "customer",
    tea: tea.name,
    cup: cup.name,
    piece: nameOf("unit", unit),
    box: nameOf("unit", box),
    costtype: nameOf("costtype", costtype),
    payer: nameOf("account", shop.account),
    towarehouse: add("warehouse"),
    salesman: db.get<{ id: number }>("SELECT id FROM salesman WHERE is_stop = 0")!.id,
    gpType: add("gp_type", gpType),
    wrong,
  };
}
export type Shop = Awaited<ReturnType<typeof openShop>>;
export type Step = (shop: Shop) => Promise<unknown>;

export const DATE = "2026-03-06 10:00:00";
export const MONEY = "10";

/** The field in which the money is entered. */
export const moneyField: Partial<Record<BillKind, string>> = {
  sale: "本次收款",
  reSale: "本次退款",
  sor: "定金",
  purchase: "本次付款",
  rePurchase: "本次退款",
  bor: "定金",
  gather: "本次实收",
  payment: "本次实付",
  store: "储值金额",
  otGather: "金额",
  otPayment: "金额",
};
/** Nobody sees those of a transfer. */
export const hasPrices = (kind: BillKind) => kind !== "allocation";

type Records = Shop | Shop["wrong"];
export const pickPartner = ({ partner }: Shop, of: Records) => hand.pick({ [`${partner}ChooseRet`]: of[partner] });

/** Date and records that such a bill has, but for its partner. */
export async function enterPlace({ kind }: Shop, of: Records, date: string) {
  await hand.date(date);
  await hand.pick({
    ...(billFacts(kind).billModuleCode && { warehouseChooseRet: of.warehouse }),
    ...((kind === "allocation" || kind === "packdis") && { towarehouseChooseRet: of.towarehouse }),
    ...(moneyField[kind] && { accountChooseRet: of.account }),
    ...(kind.startsWith("ot") && { gpTypeChooseRet: of.gpType }),
  });
}
export async function enterHead(shop: Shop, of: Records, date: string) {
  await enterPlace(shop, of, date);
  if (moneyField[shop.kind]) await pickPartner(shop, of);
}

export async function scanCups({ cup }: Shop) {
  await hand.scan(cup);
  await hand.scan(cup);
}
export async function enterGoods(shop: Shop) {
  const { kind, tea } = shop;
  await hand.scan(tea);
  await hand.edit(tea, async () => {
    await hand.type("数量", "7");
    if (hasPrices(kind)) await hand.type("单价", "3");
  });
  await scanCups(shop);
}

/** An advance of the customer pays as much as it can of what he owes. */
export async function writeOff({ customer }: Pick<Shop, "customer">) {
  await hand.pick({ customerChooseRet: customer });
  for (const [row, title] of [
    ["选择预收单据", "收款单"],
    ["选择应收单据", "销售单"],
  ] as const) {
    await hand.tap(row);
    await hand.tap(title);
    await hand.tap("确定");
  }
  await hand.tap("自动调节");
}

/** How many lie there, of a line that was counted. */
export async function count({ tea }: Shop, nums: string) {
  await hand.tap(tea);
  await hand.type("实际数量", nums);
  await hand.tap("确定");
}

/** What follows the head, where that is more than goods and money. */
const own: Partial<Record<BillKind, Step>> = {
  writeoff: writeOff,
  async roomCheck(shop) {
    await hand.pick({ warehouseChooseRet: shop.warehouse });
    await hand.scan(shop.tea);
    await count(shop, "7");
  },
  async packdis({ tea, cup }) {
    await hand.scan(tea, 0);
    await hand.edit(tea, () => hand.type("数量", "7"));
    await hand.scan(cup, 1);
    await hand.scan(cup, 1);
    await hand.tap("一键获取成本");
  },
};

/** All that a new bill of this kind needs, without a mistake. */
export async function enterBill(shop: Shop) {
  const { kind } = shop;
  await hand.begin(kind);
  await enterHead(shop, shop, DATE);
  if (own[kind]) return own[kind](shop);
  if (billFacts(kind).billModuleCode) await enterGoods(shop);
  if (moneyField[kind]) await hand.type(moneyField[kind], MONEY);
}
