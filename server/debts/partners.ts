/*
 * Lists partners with their arrears and sums up the arrears of all that the filters select. Both
 * start from partnersOf, so the list and the totals above it obey the same grants, filters and
 * search. Balances are not stored with the partner: they are added up from the book of his side on
 * each call.
 */
import type { Partner } from "../../contract/bills";
import { under } from "../../contract/debts";
import { moveCodes } from "../../contract/ledgers";
import type { Rows } from "../../contract/replies";
import type { RightCode } from "../../contract/rights";
import { opening } from "../books/openings";
import type { Call } from "../calls/call";
import { nameOrder } from "../db/search";
import { list, type Scope, select } from "../calls/lists";
import { granted } from "../calls/grants";
import { holds } from "../calls/rights";
import { tellers } from "../calls/tells";
import { contains, inClass } from "../records/kind";
import { debtTerms } from "./terms";

/** The partners that the filters select, stopped ones too: a debt does not end with the trade. */
const partnersOf = ({ db, user }: Call, partner: Partner): Scope => ({
  from: partner,
  where: [granted(db, user, partner, `${partner}.id`)],
  filters: {
    ...Object.fromEntries(["name", "number", "contacts", "tel"].map((name) => [name, contains(name)])),
    ...(partner === "customer" && { cus_class: inClass("class", "customer_class") }),
  },
  search: { kind: partner, id: `${partner}.id` },
});

export function listDebts(call: Call, partner: Partner) {
  const { money } = tellers(call);
  // The joined sums leave out balances of 0. JOIN therefore drops partners who owe nothing, while
  // LEFT JOIN keeps them with an empty sum that is shown as 0.
  const join = call.fields.showNone === "1" ? "LEFT JOIN" : "JOIN";
  // The from below has to follow the spread, since it replaces the bare table of partnersOf with
  // the joined one.
  return list(
    call,
    {
      ...partnersOf(call, partner),
      columns: "id, name, number, contacts, tel, decimal(ifnull(owed, 0)) AS arrears",
      from: `${partner} ${join} (
        SELECT party, sum(amount) AS owed FROM book_${partner} GROUP BY party HAVING owed <> 0
      ) ON party = id`,
      sort: { free: { name: nameOrder(partner), number: "number", arrears: "ifnull(owed, 0)" } },
      order: `${partner}.id DESC`,
    },
    (row: Rows["/pay_arrears/lists"]) => ({ ...row, arrears: money(row.arrears, "free") }),
  );
}

/**
 * One row over all selected partners; the amounts stay decimal text until they are written out.
 */
interface Sums {
  partners: number;
  total: string;
  begin: string;
  increase: string;
  discount: string;
  back: string;
}

/** What the selected partners owe, or are owed, and how it came about. */
export function countDebts(call: Call, partner: Partner, right: RightCode = debtTerms[partner].right) {
  const { db, user } = call;
  const { partners, totalBack } = debtTerms[partner];
  const bill = partner === "customer" ? moveCodes.sale : moveCodes.purchase;
  const wanted = partnersOf(call, partner);
  // Without the right, the condition 0 selects nobody, so the caller gets zeros instead of a
  // refusal.
  const { where, values } = select(call, { ...wanted, where: [!holds(user, right) && ["0"], ...(wanted.where ?? [])] });
  // Adds up each partner first, then all of them. Who is even is not counted in partners, but his
  // opening and increase still enter the sums. What came back is derived from the rest: 10 +
  // 396.82 - 1.50 - 50.32 = 355.
  const sums = db.get<Sums>(
    `SELECT count(*) FILTER (WHERE total <> 0) AS partners, decimal(ifnull(sum(total), 0)) AS total,
       decimal(ifnull(sum(begin), 0)) AS begin, decimal(ifnull(sum(increase), 0)) AS increase,
       decimal(ifnull(sum(discount), 0)) AS discount,
       decimal(ifnull(sum(begin + increase - discount - total), 0)) AS back
     FROM (
       SELECT sum(amount) AS total, sum(discount) AS discount,
         sum(iif(type = ${opening[partner]}, amount, 0)) AS begin, sum(iif(type = ${bill}, amount, 0)) AS increase
       FROM book_${partner} ${where && `WHERE party IN (SELECT id FROM ${partner} ${where})`} GROUP BY party
     )`,
    ...values,
  )!;
  const { money } = tellers(call);
  return {
    info: {
      ...under(partners, sums.partners),
      totalArrears: money(sums.total, "free"),
      beginArrears: money(sums.begin, "free"),
      increaseArrears: money(sums.increase, "free"),
      ...under(totalBack, money(sums.back, "free")),
      discount: money(sums.discount, "free"),
    },
  };
}
