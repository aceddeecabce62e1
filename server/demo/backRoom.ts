/*
 * Adds transfers, assembly, stock corrections, payments and other income to a demo company that
 * already has goods and bills. Each document goes through the `save` callback with its goods or
 * amounts packed as JSON strings. It looks up warehouses, goods and income types by name and reads
 * earlier bills, so it has to run after those have been entered.
 */
import { mul } from "../../contract/decimal";
import type { Db } from "../db/database";
import { days } from "./days";
import type { SaveDemo } from "./dealings";

interface Goods {
  id: number;
  unit: number;
  buy: string;
}

/** What happens behind the counter: goods that move and change, and money that is not for goods. */
export function makeDemoBackRoom(db: Db, save: SaveDemo) {
  // The `!` makes an unknown name throw here, so a renamed record stops the setup at once. `table`
  // goes straight into the SQL and must stay a constant from this code.
  const id = (table: string, name: string) =>
    String(db.get<{ id: number }>(`SELECT id FROM ${table} WHERE name = ?`, name)!.id);
  const shop = Number(id("warehouse", "主仓库"));
  const store = Number(id("warehouse", "二号仓库"));
  // Takes the account with the lowest id, whatever its `is_def` says.
  const [cash] = db.all<{ id: number }>("SELECT id FROM account ORDER BY id").map((row) => String(row.id));
  // Turns goods names and counts into bill lines, all in the main warehouse. Without `price` the
  // purchase price applies; with it every line gets that price, so 4 boxes at "32" total 128.
  const tab = (nums: Record<string, number>, price?: string) =>
    JSON.stringify(
      Object.entries(nums).map(([name, count]) => {
        const goods = db.get<Goods>("SELECT id, unit, buy FROM goods WHERE name = ?", name)!;
        const each = price ?? goods.buy;
        const line = { goods: goods.id, attr: -1, unit: goods.unit, warehouse: shop, nums: count, discount: 100 };
        return { ...line, price: each, discountprice: each, total: mul(each, count) };
      }),
    );

  save("allocation", days(2), {
    warehouse: String(shop),
    towarehouse: String(store),
    data: "二号仓库补货",
    tab: tab({ 洁净食品保鲜膜: 24, 洁净防滑浸塑衣架: 20, 星桥六位延长插座: 6 }),
  });
  // Six bowls and two plates make a set.
  save("packdis", days(6), {
    warehouse: String(shop),
    towarehouse: String(shop),
    data: "节日礼盒",
    tab: tab({ 白瓷坊釉下彩饭碗: 24, 白瓷坊深汤盘: 8 }),
    tab1: tab({ 白瓷坊家用碗碟礼盒: 4 }, "32"),
  });
  save("otPurchase", days(7), { warehouse: String(shop), tab: tab({ 棉语儿童方巾: 10 }), data: "厂家赠送样品" });
  save("otSale", days(3), { warehouse: String(shop), tab: tab({ 山泉玻璃保鲜盒: 2 }), data: "运输破损" });

  const owed = db.get<{ id: number; supplier: number; debt: string }>(
    "SELECT id, supplier, debt FROM bill WHERE kind = 'purchase' AND debt > 0 ORDER BY id LIMIT 1",
  );
  // The amount stands both in the head and in a one-entry account list, so the two agree.
  const money = (amount: string) => ({
    account: cash!,
    money: amount,
    accountList: JSON.stringify([{ account: cash, money: amount }]),
  });
  // Pays the oldest purchase that still has a debt, in full. If every purchase was paid at once
  // there is no payment.
  if (owed) {
    const supplier = String(owed.supplier);
    const purchaseId = String(owed.id);
    save("payment", days(4), { ...money(owed.debt), supplier, purchaseId, hxMethod: "old", data: "结清货款" });
  }
  // Needs at least one sale with price type 1, which the daily sales give to customers other than
  // the walk-in one.
  const regular = db.get<{ customer: number }>(
    "SELECT customer FROM bill WHERE kind = 'sale' AND price_type = 1 ORDER BY id LIMIT 1",
  )!;
  save("store", days(5), { ...money("500"), customer: String(regular.customer), discount: "50", data: "充500送50" });
  // The names must match the `gp_type` records exactly, because `id` throws on a missing one.
  for (const [kind, name, total, day] of [
    ["otPayment", "房租水电", "1280", 8],
    ["otPayment", "车辆油费", "300", 3],
    ["otGather", "废纸箱回收", "46.5", 2],
  ] as const) {
    save(kind, days(day), { account: cash!, total, incomeandpaytype: id("gp_type", name), orgtype: "", org: "" });
  }
}
