/*
 * Answers the stock screens: rows, totals, detail and movements of goods, and the warehouse in
 * which a goods is to be corrected. Most entries only pass the call to a reader under
 * server/stock; the totals and the choice of warehouse are worked out here. The totals carry the
 * right "quiet" and test room_add themselves, while the other entries demand room_add up front.
 */
import { exact } from "../../contract/decimal";
import type { Answers } from "../calls/call";
import { idOf } from "../calls/fields";
import { joined } from "../calls/lists";
import { granted } from "../calls/grants";
import { holds } from "../calls/rights";
import { itemOf } from "../goods/references";
import { Refusal } from "../refusal";
import { stockDetail } from "../stock/detail";
import { stockWriter } from "../stock/goodsFacts";
import { movements } from "../stock/movements";
import { orderedTotal, stockTotals } from "../stock/query";
import { stockRow, stockRows } from "../stock/rows";

export default {
  lists: { right: "room_add", read: stockRows },
  getTotal: {
    right: "quiet",
    read(call) {
      const { money, quantity, isStock1 } = stockWriter(call);
      // Without room_add the answer keeps its shape but holds zeros, and neither the stock nor the
      // orders are queried.
      const mayLook = holds(call.user, "room_add");
      const { amount, nums1, cost } = mayLook ? stockTotals(call) : { amount: "0", nums1: "0", cost: "0" };
      // The ordered total is taken off the amount before rounding for display: an amount of 10
      // with 3 ordered gives 7.
      const canNums = mayLook ? exact(amount).minus(orderedTotal(call)).toFixed() : "0";
      const counts = { stock: quantity(amount), canNums: quantity(canNums), stock1: quantity(nums1) };
      return { info: { ...counts, stockMoney: money(cost, "cost"), isStock1 } };
    },
  },
  detail: { right: "room_add", read: (call) => ({ info: stockDetail(call) }) },
  flowing: { right: "room_add", read: movements },
  getNumsInfo: { right: "room_add", read: (call) => ({ info: stockRow(call) }) },
  /**
   * Where a goods is corrected: in the only warehouse, or in one that the user chooses among those that had it.
   * What never lay anywhere is entered where the company keeps its goods.
   */
  getPdQInfo: {
    right: "room_add",
    read({ db, user, fields }) {
      // A warehouse counts as open only if it is not stopped and passes both grants, "warehouse"
      // and "db_warehouse".
      const { where, values } = joined([
        ["is_stop = 0"],
        granted(db, user, "warehouse", "id"),
        granted(db, user, "db_warehouse", "id"),
      ]);
      // The default warehouse sorts first, then the lowest id, so the first row is also the one
      // proposed below.
      const open = db.all<{ id: number; name: string }>(
        `SELECT id, name FROM warehouse ${where} ORDER BY is_def DESC, id`,
        ...values,
      );
      const attr = itemOf(fields.attr);
      const lying = joined([
        ["goods = ?", idOf(fields, "goodsId")],
        attr && ["attr = ?", attr],
        granted(db, user, "db_warehouse", "warehouse"),
      ]);
      // One stock row in a granted warehouse is enough; its quantity is not looked at, so a row
      // that stands at zero counts too.
      const isKnown = !!db.get(`SELECT 1 FROM stock ${lying.where} LIMIT 1`, ...lying.values);
      const [first] = open;
      if (!first) throw new Refusal("没有可盘点的仓库");
      // A known goods with two open warehouses yields chooseWare and empty names. With one open
      // warehouse, or for a goods without a stock row, the first open one is given at once.
      if (isKnown && open.length > 1) return { info: { op: "chooseWare", warehouse: "", warehouseName: "" } };
      return { info: { op: "", warehouse: first.id, warehouseName: first.name } };
    },
  },
} satisfies Answers<"room">;
