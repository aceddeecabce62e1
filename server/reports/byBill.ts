import { exact } from "../../contract/decimal";
import { moveTitles } from "../../contract/ledgers";
import type { BillRow } from "../bills/bill";
import type { Call } from "../calls/call";
import { list, select, type Sorting } from "../calls/lists";
import { tellers, type Tells } from "../calls/tells";
import { itemInfo, reportedGoods, secondQuantities } from "./goods";
import { movedRows } from "./selection";
import type { ReportSide } from "./sides";

/** Column of the bill that a row is about, for the order of the list. */
export const ofBill = (column: string) => `(SELECT ${column} FROM bill WHERE id = moved.bill)`;

export interface OfBill<Sums, Shown, Head = object> {
  /** Beside the time: by column of the bill or of the sums. */
  sort: Sorting;
  /** What the kind tells of the bill's head. `signed` puts its amounts on the side of the row: returns below zero. */
  head: (
    call: Call,
  ) => (bill: BillRow, signed: (amount: string, tells: Tells) => string, sums: Sums, shown: Shown) => Head;
}

export function billList<Sums, Shown, Head>(
  call: Call,
  { side, columns, billTexts }: ReportSide<Sums, object, Shown>,
  { sort, head }: OfBill<Sums, Shown, Head>,
) {
  const { db } = call;
  const { money } = tellers(call);
  const writeHead = head(call);
  const write = billTexts(call);
  return list(
    call,
    {
      ...movedRows(call, side, "bill"),
      columns: `moved.bill, moved.type, ${columns}`,
      group: "moved.bill",
      order: "moved.time DESC, moved.bill DESC",
      sort: { ...sort, free: { time: "moved.time", ...sort.free } },
    },
    (row: Sums & { bill: number; type: number }) => {
      const bill = db.get<BillRow>("SELECT * FROM bill WHERE id = ?", row.bill)!;
      const shown = write(row);
      const isBack = bill.kind === "reSale" || bill.kind === "rePurchase";
      return {
        number: bill.number,
        time: bill.time,
        type: { nod: row.type, name: moveTitles[row.type] ?? "" },
        ...shown,
        ...writeHead(
          bill,
          (amount, tells) =>
            money(
              exact(amount)
                .times(isBack ? -1 : 1)
                .toFixed(),
              tells,
            ),
          row,
          shown,
        ),
      };
    },
  );
}

/** The goods lines of one bill. Its number alone is not enough: a sale and its return may bear the same. */
export function billDetail<Sums, Shown extends Record<"avg" | "totalGoods" | "totalGoods1", string>>(
  call: Call,
  { side, columns, billTexts }: ReportSide<Sums, object, Shown>,
  totalVolume: (shown: Shown) => string,
) {
  const { db, fields } = call;
  const selection = movedRows(call, side, "bill");
  const { where, values } = select(call, {
    ...selection,
    where: [...selection.where!, ["moved.bill IN (SELECT id FROM bill WHERE number = ?)", fields.number ?? ""]],
  });
  const rows = db.all<Sums & { goods: number; attr: string }>(
    `SELECT moved.goods, moved.attr, ${columns} FROM ${selection.from} ${where}
     GROUP BY moved.bill, moved.line ORDER BY moved.bill, moved.line`,
    ...values,
  );
  const { isEnableNums1 } = secondQuantities(call);
  const write = billTexts(call);
  const lines = rows.map((row) => {
    const shown = write(row);
    return {
      ...reportedGoods(db, row.goods),
      attr: itemInfo(db, row.goods, row.attr),
      isEnableNums1,
      ...shown,
      price: shown.avg,
      nums: shown.totalGoods,
      nums1: shown.totalGoods1,
      totalVolume: totalVolume(shown),
    };
  });
  return { info: { list: lines } };
}
