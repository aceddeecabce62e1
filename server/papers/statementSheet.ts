import { exact } from "../../contract/decimal";
import { listBills } from "../bills/list";
import { itemTypes } from "../books/itemTypes";
import { openItems } from "../books/openItems";
import type { Call, Fields } from "../calls/call";
import { idOf } from "../calls/fields";
import { demandGrant, hidesSalePrice } from "../calls/rights";
import { writers } from "../calls/texts";
import type { BillRow } from "../bills/bill";
import { sumOf } from "../bills/figures";
import { allEntries, entriesOf, entryWriter } from "../debts/ledger";
import { periodOf } from "../debts/period";
import { headOf } from "../debts/statement";
import { named } from "../records/names";
import { Refusal } from "../refusal";
import type { Column, Sheet } from "./layout";

/** The filter travels as JSON in UTF-8, Base64 and percent signs, so that it survives any address. */
function readParams(text: string): Fields {
  try {
    const json = Buffer.from(decodeURIComponent(text), "base64").toString("utf8");
    const params = JSON.parse(json) as Record<string, unknown>;
    return Object.fromEntries(Object.entries(params).map(([name, value]) => [name, String(value ?? "")]));
  } catch {
    throw new Refusal("对账单参数不正确");
  }
}

const right = true as const;
const MOST = 1000;

/** All bills that the list shows for the filter. */
function billsOf(call: Call, kind: "sale" | "reSale", fields: Fields): BillRow[] {
  const ids: number[] = [];
  for (let page = 1, count = 1; ids.length < count; page++) {
    const answer = listBills({ ...call, fields: { ...fields, page: String(page), limit: String(MOST) } }, kind);
    const rows = answer.info as { id: number }[];
    count = rows.length ? (answer.count ?? 0) : 0;
    ids.push(...rows.map(({ id }) => id));
  }
  return ids.map((id) => call.db.get<BillRow>("SELECT * FROM bill WHERE id = ?", id)!);
}

/** Sales of a customer, with what was due, is paid and is open now. */
function salesSheet(call: Call, fields: Fields): Omit<Sheet, "head"> {
  const { db, user } = call;
  const customer = idOf(fields, "customer");
  if (!customer) throw new Refusal("请先选择客户");
  demandGrant(db, user, "customer", customer);
  if (hidesSalePrice(user)) throw new Refusal("抱歉您没有此权限");
  const { money } = writers(db);
  const bills = [...billsOf(call, "sale", fields), ...(fields.isCr === "1" ? billsOf(call, "reSale", fields) : [])];
  const open = new Map(openItems(db, "customer", [["party = ?", customer]]).map((item) => [item.id, item.open]));
  const rows = bills
    .toSorted((a, b) => (a.time < b.time ? -1 : a.time > b.time ? 1 : a.id - b.id) * (fields.orderAsc === "1" ? 1 : -1))
    .map((bill) => {
      const due = exact(bill.actual).times(bill.kind === "reSale" ? -1 : 1);
      // A draft owes nothing yet.
      const left = exact(open.get(bill.id) ?? 0);
      return { bill, due, left, paid: bill.approved ? due.minus(left) : exact(0) };
    });
  const sum = (name: "due" | "left" | "paid") => money(sumOf(rows.map((row) => row[name])).toFixed());
  const columns: Column[] = [
    { title: "单号", width: 7 },
    { title: "日期", width: 5, whole: true },
    { title: "商品", width: 8 },
    { title: "应收", width: 5, right },
    { title: "已收", width: 5, right },
    { title: "未收", width: 5, right },
  ];
  return {
    title: "客户对账单",
    facts: [
      ["客户", named(db, "customer", customer)?.name ?? ""],
      ["周期", `${fields.start_time ?? ""} ~ ${fields.end_time ?? ""}`],
    ],
    table: {
      columns,
      rows: rows.map(({ bill, due, paid, left }) => [
        `${bill.number}${bill.kind === "reSale" ? "（退货）" : ""}`,
        bill.time.slice(0, 10),
        bill.shorttitle,
        ...[due, paid, left].map((amount) => money(amount.toFixed())),
      ]),
      sums: ["合计", "", `${rows.length}张`, sum("due"), sum("paid"), sum("left")],
    },
    totals: [["本期未收", sum("left")]],
    notes: [],
  };
}

/** A customer's whole account in a period: the same figures and rows as on the phone. */
function accountSheet(call: Call, fields: Fields): Omit<Sheet, "head"> {
  const customer = idOf(fields, "customer") ?? 0;
  demandGrant(call.db, call.user, "customer", customer);
  const period = periodOf(fields.cycleId, fields.start_time, fields.end_time);
  const head = headOf(call, "customer", customer, period);
  const { running } = entryWriter(call);
  return {
    title: "电子对账单",
    facts: [
      ["客户", head.name],
      ["账单周期", head.theStr],
    ],
    table: {
      columns: [
        { title: "单据", width: 8 },
        { title: "日期", width: 5, whole: true },
        { title: "应收", width: 5, right },
        { title: "实收", width: 5, right },
        { title: "优惠", width: 4, right },
        { title: "当前欠款", width: 6, right },
      ],
      rows: allEntries(call.db, entriesOf("customer", customer, period, fields.orderAsc)).map((entry) => {
        const { or, settled, yh, dqqk } = running(entry);
        return [`${itemTypes[entry.type] ?? ""} ${entry.number}`, entry.time.slice(0, 10), or, settled, yh, dqqk];
      }),
    },
    totals: [
      [period.start ? "上期结余" : "期初欠款", period.start ? head.bef_arrears : head.begin_arrears],
      ["增加应收欠款", head.increase_arrears],
      ["优惠", head.discount],
      ["期末欠款金额", head.arrears],
    ],
    notes: [],
  };
}

export const statementSheet = (call: Call, type: "dz" | "dzNew", params: string) =>
  (type === "dz" ? salesSheet : accountSheet)(call, readParams(params));
