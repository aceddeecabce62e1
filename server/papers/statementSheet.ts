/*
 * Builds the body of a customer's statement, without its head, in one of two forms: the sales
 * bills with what is due, paid and open, or the ledger entries of a period with the debt after
 * them. The exported function decodes the filter and picks the form by `type`. Both forms check
 * the grant on the customer before they read bills or entries, then return facts, one table with
 * its sums, totals and notes for the layout.
 */
import { moveTitles } from "../../contract/ledgers";
import { exact } from "../../contract/decimal";
import { listBills } from "../bills/list";
import { balance } from "../books/books";
import { openItems } from "../books/openItems";
import type { Call, Fields } from "../calls/call";
import { idOf } from "../calls/fields";
import { demandGrant } from "../calls/grants";
import { hides } from "../calls/tells";
import { writers } from "../calls/texts";
import type { BillRow } from "../bills/bill";
import { sumOf } from "../bills/figures";
import { allEntries, entriesOf, entryWriter } from "../debts/ledger";
import { periodOf } from "../debts/period";
import { formulaOf, headOf } from "../debts/statement";
import { named } from "../records/names";
import { Refusal } from "../refusal";
import type { Column } from "./columns";
import type { Sheet } from "./layout";

/** The filter travels as JSON in UTF-8, Base64 and percent signs, so that it survives any address. */
function readParams(text: string): Fields {
  try {
    const json = Buffer.from(decodeURIComponent(text), "base64").toString("utf8");
    const params = JSON.parse(json) as Record<string, unknown>;
    // Fields hold text, so 1 becomes "1" and null becomes "". A filter that is `null` as a whole
    // makes `Object.entries` throw and ends in the same refusal as broken JSON.
    return Object.fromEntries(Object.entries(params).map(([name, value]) => [name, String(value ?? "")]));
  } catch {
    throw new Refusal("对账单参数不正确");
  }
}

const right = true as const;
const MOST = 1000;

/** All bills in force that the list shows for the filter. */
function billsOf(call: Call, kind: "sale" | "reSale", fields: Fields): BillRow[] {
  const ids: number[] = [];
  // `count` starts at 1 only so that the first page is asked for; from then on the list's own
  // count decides. With 2300 bills and full pages, `ids` grows to 1000, 2000 and 2300, and the
  // loop ends after page 3.
  for (let page = 1, count = 1; ids.length < count; page++) {
    const answer = listBills({ ...call, fields: { ...fields, page: String(page), limit: String(MOST) } }, kind);
    const rows = answer.info as { id: number }[];
    // An empty page sets the count to 0 and so ends the loop, even if the list counts more bills
    // than its pages deliver; otherwise it would ask for ever.
    count = rows.length ? (answer.count ?? 0) : 0;
    ids.push(...rows.map(({ id }) => id));
  }
  // The list serves only for the ids and their order; the full rows come from the table.
  const bills = ids.map((id) => call.db.get<BillRow>("SELECT * FROM bill WHERE id = ?", id)!);
  // A draft owes nothing yet.
  return bills.filter(({ approved }) => approved);
}

/**
 * Bills of the same time go by id, so the order stays the same from one print to the next.
 */
function byTime(a: BillRow, b: BillRow) {
  if (a.time === b.time) return a.id - b.id;
  return a.time < b.time ? -1 : 1;
}

/** Sales of a customer, with what was due, is paid and is open now. */
function salesSheet(call: Call, fields: Fields): Omit<Sheet, "head"> {
  const { db, user } = call;
  const customer = idOf(fields, "customer");
  if (!customer) throw new Refusal("请先选择客户");
  demandGrant(db, user, "customer", customer);
  if (hides(user, "sale")) throw new Refusal("抱歉您没有此权限");
  const { money } = writers(db);
  const bills = [...billsOf(call, "sale", fields), ...(fields.isCr === "1" ? billsOf(call, "reSale", fields) : [])];
  // What is still open, by bill id. A bill that is missing here has nothing open.
  const open = new Map(openItems(db, "customer", [["party = ?", customer]]).map((item) => [item.id, item.open]));
  const rows = bills
    .toSorted((a, b) => (fields.orderAsc === "1" ? byTime(a, b) : byTime(b, a)))
    .map((bill) => {
      // A return counts against the sales: one of 200 is due as -200. The open amount is taken
      // with the sign it has. Paid is what remains: 500 due with 120 open gives 380, and without
      // an open item the whole 500 counts as paid.
      const due = exact(bill.actual).times(bill.kind === "reSale" ? -1 : 1);
      const left = exact(open.get(bill.id) ?? 0);
      return { bill, due, left, paid: due.minus(left) };
    });
  const sum = (name: "due" | "left" | "paid") => money(sumOf(rows.map((row) => row[name])).toFixed());
  const columns: Column[] = [
    { title: "单号", width: 7, whole: true },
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
    tables: [
      {
        columns,
        rows: rows.map(({ bill, due, paid, left }) => [
          `${bill.number}${bill.kind === "reSale" ? "（退货）" : ""}`,
          bill.time.slice(0, 10),
          bill.shorttitle,
          ...[due, paid, left].map((amount) => money(amount.toFixed())),
        ]),
        sums: ["合计", "", `${rows.length}张`, sum("due"), sum("paid"), sum("left")],
      },
    ],
    totals: [["本期未收", sum("left")]],
    // On a line of its own: opening debts and advances stand in none of the sums above.
    notes: [`目前欠款：${money(balance(db, "customer", customer))}`],
  };
}

/** A customer's whole account in a period: the same figures and rows as on the phone. */
function accountSheet(call: Call, fields: Fields): Omit<Sheet, "head"> {
  const customer = idOf(fields, "customer") ?? 0;
  demandGrant(call.db, call.user, "customer", customer);
  const period = periodOf(fields.cycleId, fields.start_time, fields.end_time);
  const head = headOf(call, "customer", customer, period);
  const { running } = entryWriter(call);
  const { money } = writers(call.db);
  const rows = allEntries(call.db, entriesOf("customer", customer, period, fields.orderAsc)).map((entry) => ({
    ...running(entry),
    name: `${moveTitles[entry.type] ?? ""} ${entry.number}`.trim(),
    day: entry.time.slice(0, 10),
  }));
  // The last column, `dqqk`, gets no sum: it is a balance after each entry, and adding balances up
  // would mean nothing.
  const sum = (name: "or" | "settled" | "yh") => money(sumOf(rows.map((row) => row[name])).toFixed());
  return {
    title: "电子对账单",
    facts: [
      ["客户", head.name],
      ["账单周期", head.theStr],
    ],
    tables: [
      {
        columns: [
          { title: "单据", width: 8, whole: true },
          { title: "日期", width: 5, whole: true },
          { title: "应收", width: 5, right },
          { title: "实收", width: 5, right },
          { title: "优惠", width: 4, right },
          { title: "当前欠款", width: 6, right },
        ],
        rows: rows.map(({ name, day, or, settled, yh, dqqk }) => [name, day, or, settled, yh, dqqk]),
        sums: ["合计", "", sum("or"), sum("settled"), sum("yh"), ""],
      },
    ],
    totals: formulaOf("customer", period, head),
    notes: [],
  };
}

export const statementSheet = (call: Call, type: "dz" | "dzNew", params: string) =>
  (type === "dz" ? salesSheet : accountSheet)(call, readParams(params));
