import { exact } from "../../contract/decimal";
import { accountCodes } from "../../contract/ledgers";
import { among, broughtBackCodes, soldCodes } from "../books/codes";
import { ofVisibleBills } from "../bills/bill";
import type { Module } from "../calls/call";
import { select } from "../calls/lists";
import { hidePrices, holds } from "../calls/rights";
import { writers, withPlaces } from "../calls/texts";

interface Sales {
  bills: number;
  goods: string;
  goods1: string;
  sales: string;
  costBef: string;
  otherCost: string;
  added: string;
}

const saleTypes = among("type", [...soldCodes, ...broughtBackCodes]);
const { otGather, otPayment } = accountCodes;

export default {
  count: {
    right: "quiet",
    read(call) {
      const { db, user } = call;
      const isHidden = !holds(user, "data_form") && (["0"] as [string]);
      const sold = select(call, {
        from: "book_stock",
        time: "time",
        where: [isHidden, [saleTypes], ofVisibleBills(call)],
      });
      const sums = db.get<Sales>(
        `SELECT count(DISTINCT iif(${among("type", soldCodes)}, bill, NULL)) AS bills,
           decimal(ifnull(-sum(amount), 0)) AS goods, decimal(ifnull(-sum(nums1), 0)) AS goods1,
           decimal(ifnull(-sum(total), 0)) AS sales, decimal(ifnull(-sum(cost), 0)) AS costBef,
           decimal(ifnull(-sum(other_cost), 0)) AS otherCost, decimal(ifnull(-sum(added), 0)) AS added
         FROM book_stock ${sold.where}`,
        ...sold.values,
      )!;
      const moved = select(call, {
        from: "book_account",
        time: "time",
        where: [isHidden, [among("type", [otGather, otPayment])], ofVisibleBills(call)],
      });
      const other = db.get<{ income: string; expense: string }>(
        `SELECT decimal(ifnull(sum(iif(type = ${otGather}, amount, 0)), 0)) AS income,
           decimal(ifnull(-sum(iif(type = ${otPayment}, amount, 0)), 0)) AS expense
         FROM book_account ${moved.where}`,
        ...moved.values,
      )!;
      const { money, quantity } = writers(db);
      const sales = exact(sums.sales);
      const profitAt = (cost: string) => {
        const gross = sales.minus(cost);
        const rate = sales.eq(0) ? 0 : gross.div(sales).times(100).toFixed();
        const net = gross.plus(sums.added).plus(other.income).minus(other.expense);
        return { gross: money(gross.toFixed()), rate: `${withPlaces(rate, 2)}%`, net: money(net.toFixed()) };
      };
      const cost = exact(sums.costBef).plus(sums.otherCost).toFixed();
      const [after, before] = [profitAt(cost), profitAt(sums.costBef)];
      const totals = {
        totalBill: sums.bills,
        totalGoods: quantity(sums.goods),
        totalGoods1: quantity(sums.goods1),
        ...{ sales: money(sums.sales), cost: money(cost), costBef: money(sums.costBef) },
        ...{ grossProfit: after.gross, grossProfitRate: after.rate, netProfit: after.net },
        ...{ grossProfitBef: before.gross, grossProfitRateBef: before.rate, netProfitBef: before.net },
        ...{ otG: money(other.income), otP: money(other.expense) },
      };
      const profits = ["grossProfit", "grossProfitRate", "netProfit"] as const;
      const all = [...profits, ...profits.map((name) => `${name}Bef` as const)];
      const [info] = hidePrices(user, [totals], { purchase: ["cost", "costBef", ...all], sale: ["sales", ...all] });
      return { info: info ?? totals };
    },
  },
} satisfies Module;
