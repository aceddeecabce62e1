import { exact } from "../../contract/decimal";
import { moveTitles } from "../../contract/ledgers";
import type { BillRow } from "../bills/bill";
import type { Answer, Call } from "../calls/call";
import { list, select, type Sorting } from "../calls/lists";
import { tellers, type Tells } from "../calls/tells";
import { named } from "../records/names";
import { itemInfo, reportedGoods, secondQuantities } from "./goods";
import { movedRows } from "./selection";
import type { ReportSide, Texts } from "./sides";

/** Column of the bill that a row is about, for the order of the list. */
export const ofBill = (column: string) => `(SELECT ${column} FROM bill WHERE id = moved.bill)`;

export interface OfBill<Sums> {
  /** Beside the time: by column of the bill or of the sums. */
  sort: Sorting;
  /** What the kind tells of the bill's head. `signed` puts its amounts on the side of the row: returns below zero. */
  head: (
    call: Call,
  ) => (bill: BillRow, signed: (amount: string, tells: Tells) => string, sums: Sums, shown: Texts) => Texts;
}

export function billList<Sums>(
  call: Call,
  { side, columns, billTexts }: ReportSide<Sums>,
  { sort, head }: OfBill<Sums>,
): Answer {
  const { db } = call;
  const { money } = tellers(call);
  const writeHead = head(call);
  const write = billTexts(call);
  const partner = side === "sale" ? "customer" : "supplier";
  return list<Sums & { bill: number; type: number }>(
    call,
    {
      ...movedRows(call, side, "bill"),
      columns: `moved.bill, moved.type, ${columns}`,
      group: "moved.bill",
      order: "moved.time DESC, moved.bill DESC",
      sort: { ...sort, free: { time: "moved.time", ...sort.free } },
    },
    ({ bill: id, type, ...sums }) => {
      const bill = db.get<BillRow>("SELECT * FROM bill WHERE id = ?", id)!;
      const shown = write(sums as Sums);
      const isBack = bill.kind === "reSale" || bill.kind === "rePurchase";
      return {
        ...{ number: bill.number, time: bill.time, type: { nod: type, name: moveTitles[type] } },
        [`${partner}info`]: named(db, partner, bill[partner]),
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
          sums as Sums,
          shown,
        ),
      };
    },
  );
}

/** The goods lines of one bill. Its number alone is not enough: a sale and its return may bear the same. */
export function billDetail<Sums>(call: Call, { side, columns, billTexts }: ReportSide<Sums>): Answer {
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
    const { totalGoods, totalGoods1, purchases, avg, ...shown } = write(row);
    return {
      ...reportedGoods(db, row.goods),
      ...{ attr: itemInfo(db, row.goods, row.attr), isEnableNums1, totalVolume: purchases, ...shown },
      ...{ avg, price: avg, totalGoods, nums: totalGoods, nums1: totalGoods1 },
    };
  });
  return { info: { list: lines } };
}
