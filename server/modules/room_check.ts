/*
 * Lists, loads, prints, saves and deletes the bills of kind roomCheck. Loading joins three
 * sources: the bill row, its stored lines, and the JSON kept in its posted column, which carries
 * the settings and the record of what was counted. Saving, deleting and printing are handed to the
 * stocktaking and paper modules. The list and the loaded bill share one right, taken from the bill
 * kind.
 */
import { billRight } from "../../contract/billRights";
import type { CountedBill } from "../../contract/replies/loadedBills";
import { findBill, linesOf, visible } from "../bills/bill";
import { showCommon } from "../bills/load";
import { removal } from "../bills/verbs";
import type { Answers } from "../calls/call";
import { idOf } from "../calls/fields";
import { list } from "../calls/lists";
import { contains } from "../records/kind";
import { billFile } from "../papers/files";
import { named } from "../records/names";
import { sumOf } from "../bills/figures";
import { lineMaker } from "../stocktaking/lines";
import { passOn } from "../stocktaking/passOn";
import { saveCount } from "../stocktaking/save";

const right = billRight("roomCheck", "form");
/**
 * The argument is spliced in as SQL, so it must be query text from the code, with user input left
 * to its placeholders.
 */
const ofGoods = (goods: string) => `bill.id IN (SELECT bill FROM bill_line WHERE goods IN (${goods}))`;
const goodsCalled = `SELECT id FROM goods WHERE ${contains("name")}`;

export default {
  lists: {
    right,
    read: (call) =>
      list(call, {
        columns: "bill.id, number, time, shorttitle, data",
        from: "bill",
        where: [["bill.kind = 'roomCheck'"], ...visible(call)],
        filters: {
          number: contains("bill.number"),
          data: contains("bill.data"),
          user: "bill.user = ?",
          warehouse: "bill.warehouse = ?",
          name: ofGoods(goodsCalled),
          // The condition holds two placeholders, one for the number and remark and one for the
          // goods name, so the keyword is bound twice. The line feed between number and remark
          // keeps a keyword from matching across their border: "12" does not hit a number ending
          // in 1 followed by a remark starting with 2.
          keyword: (asked) => [
            `${contains("bill.number || char(10) || bill.data")} OR ${ofGoods(goodsCalled)}`,
            asked,
            asked,
          ],
        },
        time: "bill.time",
        sort: { free: { time: "bill.time", number: "bill.number" } },
        order: "bill.time DESC, bill.id DESC",
      }),
  },
  getInfo: {
    right,
    read(call) {
      const { db, fields } = call;
      const bill = findBill(call, "roomCheck", { id: idOf(fields), number: fields.number });
      // Must hold JSON with goods_cfg in it, since the next steps read goods_cfg.checkedList
      // without a guard.
      const caches = JSON.parse(bill.posted) as Pick<CountedBill, "goods_cfg" | "batch_cfg" | "sn_cfg">;
      const lines = linesOf(db, bill.id);
      const make = lineMaker(call);
      // What was counted stands in the first record; without one the goods are told as they are now.
      const chooseList = caches.goods_cfg.checkedList?.length
        ? []
        : lines.map(({ goods, attr, warehouse }) => ({
            ...make({ goods, attr, warehouse: warehouse! }),
            checked: "true" as const,
          }));
      // The caches are spread last, so goods_cfg, batch_cfg and sn_cfg reach the screen just as
      // they were stored. Both money totals are fixed at "0"; only quantities are summed.
      return {
        info: {
          class: { ...showCommon(db, bill), warehouseinfo: named(db, "warehouse", bill.warehouse), total: "0" },
          chooseList,
          totalNums: sumOf(lines.map(({ nums }) => nums)).toFixed(),
          totalPrice: "0",
          ...caches,
        },
      };
    },
  },
  getPdf: billFile("roomCheck"),
  // A count of 3,000 goods, with all that its screens need to show it again.
  save: { right, most: 32 * 1024 * 1024, run: saveCount },
  del: removal("roomCheck", passOn),
} satisfies Answers<"room_check">;
