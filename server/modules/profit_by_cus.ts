/*
 * Reports profit by customer. Stock movements are first summed to one row for each bill, then
 * joined to the bills to learn the customer, and summed again by customer. The texts come from the
 * shared sales side, and this module gives them the names that its screen expects. The totals are
 * the shared profit count with its fields renamed in the same way.
 */
import { exact } from "../../contract/decimal";
import { balance } from "../books/books";
import type { Answers, Call } from "../calls/call";
import { list, select } from "../calls/lists";
import { tellers } from "../calls/tells";
import { broughtBackColumns, type BroughtBack, type SoldFigures } from "../reports/figures";
import { secondQuantities } from "../reports/goods";
import { profitCount } from "../reports/profit";
import { movedRows } from "../reports/selection";
import { sales } from "../reports/sides";

type Row = SoldFigures & BroughtBack & { id: number; name: string };

/**
 * Any column of the movements that the outer sums use must stand here, or the inner query won't
 * pass it on.
 */
const sums = ["amount", "nums1", "total", "tax", "cost", "other_cost", "added"];

/**
 * Each bill as one row with its sums. The index holds the rows in this order, and only the bills are then looked up for
 * their customers: a tenth of a year's rows.
 */
function movedByBill(call: Call) {
  // The selection is applied here, inside the inner query, so the outer one sees only bills that
  // fit.
  const { where, values } = select(call, movedRows(call, "sale", "customer"));
  const columns = sums.map((name) => `sum(moved.${name}) AS ${name}`).join(", ");
  const sql = `SELECT moved.bill, moved.type, ${columns} FROM book_stock moved ${where}
    GROUP BY moved.time, moved.type, moved.bill`;
  // The values travel with the text, whose placeholders they fill.
  return { sql, values };
}

function customers(call: Call) {
  const { db } = call;
  const moved = movedByBill(call);
  const { money, quantity, percent } = tellers(call);
  const { isEnableNums1, second } = secondQuantities(call);
  const write = sales.texts(call);
  // The inner query takes the alias `moved` and keeps its column names, so the shared sales
  // columns work on sums by bill as they do on single movements. Its values go in as `joins`,
  // because its placeholders stand within `from`.
  return list(
    call,
    {
      from: `(${moved.sql}) moved JOIN bill head ON head.id = moved.bill`,
      joins: moved.values,
      columns: `head.customer AS id, (SELECT name FROM customer WHERE id = head.customer) AS name,
        ${sales.columns}, ${broughtBackColumns}`,
      group: "head.customer",
      order: "head.customer DESC",
    },
    (row: Row) => {
      const shown = write(row);
      // The return rate sets returned goods against wholesale, retail and returns together: 60, 20
      // and 20 give 20 of 100. The returned total with tax is added exactly, not as floating point
      // numbers.
      const { reTotal, reTax } = row;
      return {
        customerinfo: { name: row.name, arrears: money(balance(db, "customer", row.id), "free") },
        total: shown.totalVolume,
        bill: row.bills,
        nums: shown.totalGoods,
        cost: shown.cost,
        gross: shown.grossProfit,
        grossRate: shown.grossProfitRate,
        otherCost: shown.otherCost,
        tax: shown.tax,
        tax_total: shown.tax_total,
        reTotal: money(reTotal, "sale"),
        reNums: quantity(row.reNums),
        reBill: row.reBills,
        reRate: percent(reTotal, exact(row.wholesale).plus(row.retail).plus(reTotal), "sale"),
        re_tax: money(reTax, "sale"),
        re_tax_total: money(exact(reTotal).plus(reTax).toFixed(), "sale"),
        jc_nums1: isEnableNums1,
        nums1: second(row.nums1),
        reNums1: second(row.reNums1),
      };
    },
  );
}

function count(call: Call) {
  const { info } = profitCount(call, "customer");
  // Only the figures named here and below reach the answer, so a figure added to the shared count
  // doesn't appear by itself.
  const { totalBill: bill, sales: total, cost, grossProfit: gross, grossProfitRate: grossRate, ...rest } = info;
  const { costBef, grossProfitBef, grossProfitRateBef } = rest;
  return { info: { bill, total, cost, gross, grossRate, costBef, grossProfitBef, grossProfitRateBef } };
}

export default {
  lists: { right: "data_form", read: customers },
  count: { right: "data_form", read: count },
} satisfies Answers<"profit_by_cus">;
