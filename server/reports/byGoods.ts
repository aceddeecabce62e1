/*
 * Builds the goods reports: a list with a row per goods or per item, and the split of one goods by
 * warehouse. Both start from `movedRows` with the same side, so they count the same movements, and
 * `side`, `columns` and `texts` decide which sums are computed and how they are written.
 */
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { list, select } from "../calls/lists";
import { nameOrder } from "../db/search";
import { Refusal } from "../refusal";
import { askedWarehouse, itemInfo, reportedGoods, secondQuantities } from "./goods";
import { movedRows } from "./selection";
import type { ReportSide } from "./sides";

/** A row for each goods, or for each of its items where the caller asks for them. */
export function goodsList<Sums, Shown>(call: Call, { side, columns, texts }: ReportSide<Sums, Shown>) {
  const { db, fields } = call;
  // Grouping, columns and order must change together. By goods, the items fall into one row and
  // `attr` is a constant, as no single item stands for the group.
  const byItem = fields.openAttr === "1";
  const group = byItem ? "moved.goods, moved.attr" : "moved.goods";
  const warehouseinfo = askedWarehouse(call);
  const write = texts(call);
  return list(
    call,
    {
      ...movedRows(call, side, "goods"),
      columns: `moved.goods, ${byItem ? "moved.attr" : "'' AS attr"}, ${columns}`,
      group,
      order: byItem ? "moved.goods DESC, moved.attr DESC" : "moved.goods DESC",
      sort: {
        free: {
          id: "moved.goods",
          name: nameOrder("goods", "moved.goods"),
          number: "(SELECT number FROM goods WHERE id = moved.goods)",
        },
      },
    },
    (row: Sums & { goods: number; attr: string }) => ({
      goodsinfo: reportedGoods(db, row.goods).goodsinfo,
      attr: itemInfo(db, row.goods, row.attr),
      warehouseinfo,
      ...write(row),
    }),
  );
}

/** One goods of that list, split by warehouse. */
export function goodsDetail<Sums, Shown extends { totalGoods1: string }>(
  call: Call,
  { side, columns, texts }: ReportSide<Sums, Shown>,
) {
  const { db, fields } = call;
  const goods = idOf(fields, "goodsId");
  // Checked apart from the movements: goods that exist but never moved give an empty split, not a
  // refusal.
  if (!goods || !db.get("SELECT 1 FROM goods WHERE id = ?", goods)) throw new Refusal("商品不存在");
  const selection = movedRows(call, side, "goods");
  // Narrows the list's own selection, so its conditions stay in force here.
  const { where, values } = select(call, { ...selection, where: [...selection.where!, ["moved.goods = ?", goods]] });
  // Bills are counted once per warehouse: two lines of a bill in one warehouse make 1, while a
  // bill that touches two warehouses counts in both.
  const rows = db.all<Sums & { name: string; touched: number }>(
    `SELECT (SELECT name FROM warehouse WHERE id = moved.warehouse) AS name, count(DISTINCT moved.bill) AS touched,
       ${columns} FROM ${selection.from} ${where} GROUP BY moved.warehouse ORDER BY moved.warehouse`,
    ...values,
  );
  const { isEnableNums1 } = secondQuantities(call);
  const write = texts(call);
  const wareList = rows.map((row) => {
    const shown = write(row);
    // `shown` comes last, so a text of the same name replaces the fields set before it.
    return { name: row.name, totalBillNotMinus: row.touched, isEnableNums1, allGoods1: shown.totalGoods1, ...shown };
  });
  return {
    info: {
      goodsInfo: reportedGoods(db, goods).goodsinfo,
      wareInfo: askedWarehouse(call) ?? { name: "" },
      wareDisplay: 1,
      wareList,
    },
  };
}
