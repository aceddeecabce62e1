import type { Module } from "../calls/call";
import { select } from "../calls/lists";
import { granted, hidePrices, holds } from "../calls/rights";
import { writers } from "../calls/texts";
import { readSettings } from "../company";

export default {
  getTotal: {
    right: "quiet",
    read(call) {
      const { db, user } = call;
      const { where, values } = select(call, {
        from: "stock",
        where: [!holds(user, "room_add") && ["0"], granted(db, user, "db_warehouse", "warehouse")],
        filters: { warehouse: "warehouse = ?" },
      });
      const sums = db.get<{ stock: string; stock1: string; cost: string }>(
        `SELECT decimal(ifnull(sum(amount), 0)) AS stock, decimal(ifnull(sum(nums1), 0)) AS stock1,
           decimal(ifnull(sum(cost), 0)) AS cost FROM stock ${where}`,
        ...values,
      )!;
      const { money, quantity } = writers(db);
      const totals = { stock: quantity(sums.stock), stock1: quantity(sums.stock1), stockMoney: money(sums.cost) };
      const [info = totals] = hidePrices(user, [totals], { purchase: ["stockMoney"] });
      return { info: { ...info, isStock1: Number(readSettings(db).enable_nums1) } };
    },
  },
} satisfies Module;
