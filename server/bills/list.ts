/*
 * Lists the goods bills of one kind: codes and search words from the request become SQL
 * conditions, the query goes to the shared `list`, and each row found is shaped into the reply.
 * What is paid is computed in SQL from the bill's debt and what was settled of it, and one
 * expression serves both the filter and the state shown, so the two agree. The facts of the kind
 * decide which columns, conditions and reply fields take part.
 */
import { priceSide, type GoodsBillKind, type Partner } from "../../contract/bills";
import { under } from "../../contract/debts";
import type { ListedBill, State } from "../../contract/replies/listedBills";
import { placesOf } from "../../contract/sysCfg";
import { settledSql } from "../books/openItems";
import type { Call } from "../calls/call";
import { list, type Condition } from "../calls/lists";
import { tellers } from "../calls/tells";
import { readSettings } from "../company";
import type { Db, Value } from "../db/database";
import { hits, nameOrder } from "../db/search";
import { contains } from "../records/kind";
import { linesOf, visible } from "./bill";
import { goodsBillFacts, type GoodsBillFacts } from "./kinds";
import { shortTitle } from "./lines";
import { approval } from "./load";
import { openSql, statusOf } from "./orders";

/** What is open now; a draft shows what it would leave. */
const owedSql = ({ partner = "customer" }: GoodsBillFacts) => `(bill.debt - ${settledSql(partner, "bill.id")})`;

/** 2: nothing is open, 0: as much as was due, 1: some. */
const paymentSql = (facts: GoodsBillFacts) =>
  `iif(${owedSql(facts)} = 0, 2, iif(abs(${owedSql(facts)}) = abs(bill.actual), 0, 1))`;

/**
 * Looked up by position with the number from `paymentSql`, so the order must stay 0, 1, 2. With a
 * debt and an actual amount of 100, nothing settled leaves 100 open and gives 0, 40 settled leaves
 * 60 and gives 1, and 100 settled gives 2. Zero is tested first, so a bill that never owed
 * anything counts as paid.
 */
const payments: State[] = [
  { nod: 0, name: "未付款", class: "error" },
  { nod: 1, name: "部分付款", class: "warning" },
  { nod: 2, name: "已付款", class: "success" },
];
/** Filter → states of payment. No bill is written off by force. */
const paymentFilter: Record<string, string> = { 1: "0", 2: "1", 5: "0, 1", 3: "2", 4: "3" };

/** Filter → condition. A stopped order is found among all and among the stopped only. */
const orderFilter: Record<string, string> = {
  1: "approved = 0",
  2: "approved = 1 AND is_stop = 0 AND state = 0",
  3: "approved = 1 AND is_stop = 0 AND state = 1",
  4: "approved = 1 AND is_stop = 0 AND state = 2",
  5: "approved = 1 AND is_stop = 0 AND state < 2",
  6: "approved = 1 AND is_stop = 1",
};
export const approvalFilter: Record<string, string> = { 1: "approved = 0", 2: "approved = 1" };
const pagetypeFilter: Record<string, string> = { 1: "pagetype = 0", 2: "pagetype = 1" };
/**
 * These narrow the list in addition to `type`. Both `fh` and `sh` mean approved orders that are
 * not stopped and whose state is still below 2.
 */
const flags: Record<string, string> = { dsh: approvalFilter[1]!, fh: orderFilter[5]!, sh: orderFilter[5]! };

/**
 * Turns a code from the request into fixed SQL without values. The code itself never enters the
 * SQL, and an absent or unknown one gives false instead of a condition. `hasOwn` matters because a
 * code such as "constructor" would otherwise find an inherited function.
 */
export function coded(table: Record<string, string>, code = ""): Condition {
  const sql = Object.hasOwn(table, code) && table[code];
  return sql && [sql];
}

/**
 * `goods` is the text of a subquery, not a list of ids. Its placeholders stay in it, so the caller
 * must supply their values.
 */
const ofGoods = (goods: string) => `bill.id IN (SELECT bill FROM bill_line WHERE goods IN (${goods}))`;

/** Few goods lead to their bills; with many it is quicker to look whether a bill has one of them. */
const MANY_GOODS = 20_000;

/** Number, remark, partner and goods. */
function keywordCondition({ db, fields }: Call, partner?: Partner): Condition {
  const keyword = fields.keyword?.trim();
  if (!keyword) return false;
  const [goods, ...inGoods]: [string, ...Value[]] = hits(db, "goods", keyword);
  // The matches are counted first because the count chooses the form of the condition. Up to and
  // including 20,000 goods the bills are found from the goods; beyond that each bill's own lines
  // are looked at, and the unary plus keeps SQLite from using an index on `goods` there.
  const { found } = db.get<{ found: number }>(`SELECT count(*) AS found FROM (${goods})`, ...inGoods)!;
  const hasGoods =
    found > MANY_GOODS
      ? `EXISTS (SELECT 1 FROM bill_line line WHERE line.bill = bill.id AND +line.goods IN (${goods}))`
      : ofGoods(goods);
  // Without a partner the condition reads `bill.id IN (NULL)`, which is never true and needs no
  // value.
  const [partners, ...inPartners]: [string, ...Value[]] = partner ? hits(db, partner, keyword) : ["NULL"];
  // The values must follow the order of the placeholders: number and remark, partner, goods. The
  // line break between number and remark keeps a keyword from matching across their border, as
  // "123" would with a number ending in 12 and a remark starting with 3.
  return [
    `${contains("bill.number || char(10) || bill.data")} OR bill.${partner ?? "id"} IN (${partners}) OR ${hasGoods}`,
    keyword,
    ...inPartners,
    ...inGoods,
  ];
}

interface Listed {
  id: number;
  number: string;
  time: string;
  approved: 0 | 1;
  /**
   * Filled from the kind's own partner column, and null for a kind that has no partner.
   */
  partner: number | null;
  partnerName: string;
  payment: number;
  discount: string;
  actual: string;
  total: string;
  state: 0 | 1 | 2;
  is_stop: 0 | 1;
  shorttitle: string;
  data: string;
  left: string;
  /**
   * 1 when some bill names this one as its source, approved or not; 0 for kinds without states.
   */
  sold: number;
}

/**
 * Read from the JSON in `posted`, where a bill may lack them; they then count as empty text. The
 * names are put into the SQL as they stand, so this must remain a fixed list.
 */
const delivery = ["deliveryname", "deliverymobile", "deliveryaddress"];

/** The goods that an assembly used, or those that it made. */
const titleOf = (db: Db, bill: number, made: 0 | 1) =>
  shortTitle(
    db,
    linesOf(db, bill).filter((line) => line.made === made),
  );

/** The amount that the list shows. */
const amounts = { worked: "discount", typed: "actual", ordered: "actual" } as const satisfies Record<
  string,
  keyof ListedBill
>;

/** The list of any kind of goods bill. */
export function listBills(call: Call, kind: GoodsBillKind) {
  const { db, fields } = call;
  const facts = goodsBillFacts(kind);
  const { partner, states } = facts;
  const isMade = facts.goods === "made";
  const partnerName = partner ? `ifnull((SELECT name FROM ${partner} WHERE id = bill.${partner}), '')` : "''";
  // Holds the states for an SQL `IN`, such as "0, 1" for code 5. It is undefined for an unknown
  // code, and the payment condition is then left out.
  const [paid] = coded(paymentFilter, fields.billtype) || [];
  // The same column is shown and sorted by, so the order fits the figures on the screen.
  const amount = facts.due ? amounts[facts.due] : "total";
  const { money, quantity } = tellers(call);
  const side = priceSide(kind);
  return list<Listed, ListedBill>(
    call,
    {
      columns: `bill.id, number, time, approved, ${partner ? `bill.${partner}` : "NULL"} AS partner,
        ${partnerName} AS partnerName, ${paymentSql(facts)} AS payment, discount, actual, total, state, is_stop,
        shorttitle, data, ${states ? openSql(placesOf(readSettings(db).num_decimal_digits)) : "''"} AS left,
        ${states ? "EXISTS (SELECT 1 FROM bill made WHERE made.source = bill.id)" : "0"} AS sold`,
      key: "bill.id",
      from: "bill",
      where: [
        ["bill.kind = ?", kind],
        ...visible(call),
        coded(states ? orderFilter : approvalFilter, fields.type),
        coded(flags, fields.flag),
        facts.pagetypes && coded(pagetypeFilter, fields.pagetype),
        facts.owes && paid && [`${paymentSql(facts)} IN (${paid})`],
        keywordCondition(call, partner),
      ],
      filters: {
        number: contains("bill.number"),
        data: contains("bill.data"),
        user: "bill.user = ?",
        customer: "bill.customer = ?",
        supplier: "bill.supplier = ?",
        account: "bill.account = ?",
        salesman: "bill.salesman = ?",
        towarehouse: "bill.to_warehouse = ?",
        source: "bill.source = ?",
        warehouse: "? IN (SELECT bill.warehouse UNION ALL SELECT warehouse FROM bill_line WHERE bill = bill.id)",
        name: ofGoods(`SELECT id FROM goods WHERE ${contains("name")}`),
        ...Object.fromEntries(
          delivery.map((name) => [name, contains(`ifnull(json_extract(posted, '$.${name}'), '')`)]),
        ),
      },
      time: "bill.time",
      sort: {
        free: {
          time: "bill.time",
          number: "bill.number",
          ...(partner && { [partner]: nameOrder(partner, `bill.${partner}`) }),
          ...(kind === "rePurchase" && { customer: nameOrder("supplier", "bill.supplier") }), // the word that its list asks with
        },
        [side]: { total: `bill.${amount}` },
      },
      order: "bill.time DESC, bill.id DESC",
    },
    (row): ListedBill => {
      // Null tells that a bill of this kind names no partner; the field of the other partner stays
      // undefined.
      const named = row.partner ? { id: row.partner, name: row.partnerName } : null;
      // Fields that do not apply to the kind are left without a value. An assembly has two titles
      // in place of the stored one, and its lines are read anew for each of them, which costs
      // further queries for every row.
      return {
        id: row.id,
        number: row.number,
        time: row.time,
        type: approval(row.approved),
        data: row.data,
        shorttitle: isMade ? undefined : row.shorttitle,
        shorttitle_source: isMade ? titleOf(db, row.id, 0) : undefined,
        shorttitle_to: isMade ? titleOf(db, row.id, 1) : undefined,
        customerinfo: partner === "customer" ? named : undefined,
        supplierinfo: partner === "supplier" ? named : undefined,
        billtype: facts.owes && payments[row.payment],
        ...(facts.goods !== "across" && !isMade && under(amount, money(row[amount], side))),
        status: states && statusOf({ ...row, kind }),
        state: states && row.state,
        nums_not: states && quantity(row.left),
        isSale: states && row.sold,
      };
    },
  );
}
