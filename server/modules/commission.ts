/*
 * Ranks staff or salesmen by what they sold. The figures of a row come from two places: the goods
 * lines, grouped by person in the list query, and the heads of the bills, summed by headsOf in a
 * further query for each row shown. Returns count against sales in those bill sums. The type field
 * picks the person, and with it the column and the table that are read.
 */
import { visible } from "../bills/bill";
import type { Answers, Call } from "../calls/call";
import { list, select, type Condition } from "../calls/lists";
import { tellers } from "../calls/tells";
import { hits, nameOrder } from "../db/search";
import { Refusal } from "../refusal";
import type { SoldFigures } from "../reports/figures";
import { secondQuantities } from "../reports/goods";
import { movedRows } from "../reports/selection";
import { sales } from "../reports/sides";

/**
 * Each name serves both as a column of bill and as a table, and is written straight into the SQL.
 */
type Person = "user" | "salesman";

/** What a person's bills say of themselves; returns count below zero. */
function headsOf(call: Call, person: Person) {
  // A return is weighted with -1, so a sale of 100 and a return of 30 give 70. A person without
  // matching bills gets 0 instead of null.
  const back = (column: string) => `decimal(ifnull(sum(iif(bill.kind = 'reSale', -1, 1) * ${column}), 0))`;
  // Returns a function, so that the columns are settled once and each row only brings its id.
  return (id: number) => {
    const { where, values } = select(call, {
      from: "bill",
      time: "bill.time",
      where: [["kind IN ('sale', 'reSale') AND approved = 1"], [`bill.${person} = ?`, id], ...visible(call)],
    });
    // An aggregate without grouping gives exactly one row even when no bill matches, which is why
    // the result is taken as present.
    return call.db.get<Record<"discount" | "cost" | "actual" | "money", string>>(
      `SELECT ${back("(total - discount)")} AS discount, ${back("cost")} AS cost, ${back("actual")} AS actual,
         ${back("money")} AS money FROM bill ${where}`,
      ...values,
    )!;
  };
}

/** Staff or salesmen by what they sold. */
function ranking(call: Call) {
  const { db, fields } = call;
  const person = fields.type as Person;
  // The cast above checks nothing at run time. This has to come before the first query, because
  // person becomes part of the SQL text.
  if (person !== "user" && person !== "salesman") throw new Refusal("类型不正确");
  const { money } = tellers(call);
  const { isEnableNums1 } = secondQuantities(call);
  const write = sales.texts(call);
  const keyword = fields.keyword?.trim();
  // hits gives a subquery followed by its values. Without a keyword found stays undefined, and the
  // condition below falls away.
  const [found, ...searched] = keyword ? hits(db, person, keyword) : [];
  // Here the type says who is ranked, and keywords look for persons.
  const rows = { ...call, fields: { ...fields, type: undefined, keyword: undefined } };
  const selection = movedRows(rows, "sale", "goods");
  // Bills that name no such person are left out, so no nameless row appears.
  const people: Condition[] = [
    [`head.${person} IS NOT NULL`],
    found !== undefined && [`head.${person} IN (${found})`, ...searched],
  ];
  const ofPerson = headsOf(call, person);
  // The properties after the spread replace those of the selection, so their order matters. The
  // join to the head is what makes the person available for grouping.
  return list(
    rows,
    {
      ...selection,
      from: "book_stock moved JOIN bill head ON head.id = moved.bill",
      where: [...selection.where!, ...people],
      columns: `head.${person} AS id, (SELECT name FROM ${person} WHERE id = head.${person}) AS name, ${sales.columns}`,
      group: `head.${person}`,
      ranked: ["-sum(moved.total)", "sale"],
      order: `head.${person}`,
      sort: { free: { name: nameOrder(person, `head.${person}`) } },
    },
    (row: SoldFigures & { id: number; name: string }) => {
      const shown = write(row);
      // Bill amounts cannot be summed in the query above, where a bill appears once per line: a
      // total of 100 on three lines would count as 300.
      const head = ofPerson(row.id);
      const text = (name: keyof typeof head) => money(head[name], "sale");
      return {
        id: row.id,
        name: row.name,
        allnums: shown.totalGoods,
        total_bill: row.bills,
        total_sale: shown.totalVolume,
        total_discount: text("discount"),
        total_cost: text("cost"),
        total_actual: text("actual"),
        total_money: text("money"),
        selling_cost: shown.cost,
        total_gross: shown.grossProfit,
        total_gross_percent: shown.grossProfitRate,
        isEnableNums1,
        allnums1: shown.totalGoods1,
      };
    },
  );
}

export default {
  countFormList: { right: "data_form", read: ranking },
} satisfies Answers<"commission">;
