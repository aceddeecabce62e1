/*
 * Sums up the arrears of customers or suppliers from their book, over the partners that the user
 * may see and has filtered. The side picks the right, the bill type and the names in the reply,
 * while the query is the same for both.
 */
import { moveCodes } from "../../contract/ledgers";
import type { Answer, Call } from "../calls/call";
import { select } from "../calls/lists";
import { granted, holds } from "../calls/rights";
import { writers } from "../calls/texts";
import { contains, inClass } from "../records/kind";
import { opening } from "./openings";

interface Sums {
  partners: number;
  total: string;
  begin: string;
  increase: string;
  discount: string;
  /**
   * Not booked as such but worked out: opening 100 plus bills 300, less discount 10 and a
   * remaining total of 140, makes 250 paid or returned.
   */
  back: string;
}

const sides = {
  customer: { right: "gather_form", bill: moveCodes.sale, partners: "totalCustomer", back: "backArrears" },
  supplier: { right: "payment_form", bill: moveCodes.purchase, partners: "totalSupplier", back: "payArrears" },
} as const;

/** What the selected partners owe, or are owed, and how it came about. */
export function arrearsCount(call: Call, partner: keyof typeof sides): Answer {
  const { db, user } = call;
  const { right, bill, partners, back } = sides[partner];
  // Without the right the condition "0" selects no partner, so the reply has zeros instead of a
  // refusal.
  const { where, values } = select(call, {
    from: partner,
    where: [!holds(user, right) && ["0"], granted(db, user, partner, `${partner}.id`)],
    filters: {
      ...Object.fromEntries(["name", "number", "contacts", "tel"].map((name) => [name, contains(name)])),
      ...(partner === "customer" && { cus_class: inClass("class", "customer_class") }),
    },
    search: { kind: partner, id: `${partner}.id` },
  });
  // The inner query makes one row per partner, so that partners whose entries cancel out are not
  // counted. The outer one has no grouping and thus gives a row even for an empty book, where
  // ifnull turns the missing sums into 0.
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
  const { money } = writers(db);
  return {
    info: {
      [partners]: sums.partners,
      totalArrears: money(sums.total),
      beginArrears: money(sums.begin),
      increaseArrears: money(sums.increase),
      [back]: money(sums.back),
      discount: money(sums.discount),
    },
  };
}
