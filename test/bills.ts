/*
 * Makes a handful of master records straight in the database, then drives the bill endpoints
 * through an Ask, so that a test can post, settle, audit or re-save a bill in one line. The ids
 * made at the start of trader are the defaults of the bills that go through its post and settle.
 * Both fetch a number first, save, and then find the row by kind and number; the id they give is
 * what audit and saveAgain take.
 */
import { billKinds, type BillKind, type BillLine } from "../contract/bills";
import type { GoodsBill } from "../contract/replies/loadedBills";
import type { Db } from "../server/db/database";
import type { Ask } from "./client";

export { keptBy } from "../server/bills/head";
export { chooser } from "../server/demo/bills";

/**
 * Whatever else a line brings passes through the index signature, and in post it replaces the
 * default of the same name.
 */
export interface Line {
  goods: number;
  nums: number;
  price: number;
  [field: string]: unknown;
}
type Fields = Record<string, string | number>;

/**
 * Counts across all traders of the module, so two of them on one database still make different
 * names.
 */
let count = 0;

/** Posts bills as the screens do, with what a test does not care about filled in. */
export function trader(db: Db, ask: Ask) {
  const add = (table: string, row: object = {}) => db.insert(table, { name: `${table}${++count}`, ...row });
  const warehouse = add("warehouse");
  const account = add("account");
  const customer = add("customer");
  const supplier = add("supplier");
  const unit = add("unit");
  // Rounds to whole cents: 3 at 1.15 is 3.4499… in floating point and becomes 345 / 100 = 3.45.
  const amountOf = ({ nums, price }: Line) => Math.round(nums * price * 100) / 100;

  /** A bill of money alone. */
  async function settle(kind: "gather" | "payment" | "store" | "writeoff", money: number, more: Fields = {}) {
    const { serverModule, numberPrefix } = billKinds[kind];
    const { number } = (await ask("/number/get", { module: numberPrefix })).info as { number: string };
    // Fields in more win over the defaults, the number included. accountList is built from the
    // money argument, so it does not follow a money given in more.
    const fields = {
      id: "",
      number,
      time: "2026-03-06 10:00:00",
      user: 1,
      customer,
      supplier,
      account,
      money,
      discount: 0,
      accountList: JSON.stringify([{ account, money }]),
      billList: "[]",
      hxMethod: "old",
      method: "direct",
      forceAud: 0,
      ...more,
    };
    const reply = await ask(`/${serverModule}/save`, fields);
    // Looks for fields.number, not the fetched one, because more may have replaced it. With no row
    // found the id is 0, and the caller can still examine the reply.
    const found = db.get<{ id: number }>("SELECT id FROM bill WHERE kind = ? AND number = ?", kind, fields.number);
    return { reply, fields, id: found?.id ?? 0 };
  }

  return {
    warehouse,
    account,
    customer,
    supplier,
    unit,
    add,
    goods: (row: object = {}) => add("goods", { unit, ...row }),
    /** Pays nothing at once unless told otherwise. Gives the number of the bill. */
    async post(kind: BillKind, lines: Line[], more: Fields = {}, onSaved?: (ms: number) => void) {
      const { serverModule, numberPrefix } = billKinds[kind];
      const { number, new_token } = (await ask("/number/get", { module: numberPrefix })).info as Record<string, string>;
      // Sale and sor take the discount as a fraction, the other kinds as a percentage, so 1 and
      // 100 both mean the full price. The total comes from price; a line with a lower
      // discountprice has to bring its own.
      const rows = lines.map((line) => ({
        attr: -1,
        unit,
        warehouse,
        discountprice: line.price,
        total: amountOf(line),
        discount: kind === "sale" || kind === "sor" ? 1 : 100,
        ...line,
      }));
      const fields = {
        id: "",
        number: number!,
        new_token: new_token!,
        time: "2026-03-05 10:00:00",
        user: 1,
        warehouse,
        account,
        customer,
        supplier,
        money: 0,
        method: "direct",
        forceAud: 0,
        tab: JSON.stringify(rows),
        ...more,
      };
      // Times the save alone, without the number call before it and the lookup after it.
      const start = performance.now();
      const reply = await ask(`/${serverModule}/save`, fields);
      onSaved?.(performance.now() - start);
      const found = db.get<{ id: number }>("SELECT id FROM bill WHERE kind = ? AND number = ?", kind, fields.number);
      return { reply, fields, id: found?.id ?? 0 };
    },
    /** A receipt that settles the oldest bills first unless told otherwise. */
    receive: (money: number, more: Fields = {}) => settle("gather", money, more),
    settle,
    async audit(kind: BillKind, id: number, direction: "z" | "f", forceAud = 0) {
      return ask(`/${billKinds[kind].serverModule}/auditing`, { idStr: id, direction, forceAud });
    },
    /** Saves a bill in force again, just as it was loaded but for what is told here, also of each of its lines. */
    async saveAgain(kind: BillKind, id: number, more: Partial<Fields> = {}, ofLines: object = {}) {
      const { serverModule } = billKinds[kind];
      const { info } = await ask(`/${serverModule}/getInfo`, { id, method: "edit" });
      const { class: head, chooseList, chooseList1, warehouseInfo } = info as GoodsBill;
      const isFraction = kind === "sale" || kind === "sor";
      // A loaded line has its discount as a percentage. For sale and sor it goes back as a
      // fraction, 90 as 0.9.
      const tabOf = (lines: BillLine[]) =>
        JSON.stringify(
          lines.map((line) => ({ ...line, discount: Number(line.discount) / (isFraction ? 100 : 1), ...ofLines })),
        );
      // The loaded head holds each party as an object, such as customerinfo, while the save takes
      // the bare id; a party that is not there becomes an empty text.
      const ids = Object.fromEntries(
        ["user", "customer", "supplier", "account", "warehouse", "salesman"].map((name) => [
          name,
          (head[`${name}info` as keyof typeof head] as { id: number } | null | undefined)?.id ?? "",
        ]),
      );
      // Leaves out nested objects and nulls, which do not fit a form field; the parts still needed
      // are put back flat below.
      const plain = Object.entries(head).filter(([, value]) => ["string", "number"].includes(typeof value));
      const fields = {
        ...(Object.fromEntries(plain) as Fields),
        ...ids,
        other_cost: String(head.other_costJson ?? ""),
        towarehouse: warehouseInfo?.toInfo?.id,
        pagetype: head.pagetype?.nod,
        tab: tabOf(chooseList),
        tab1: chooseList1 && tabOf(chooseList1),
      };
      const posted = { ...fields, method: "exa", forceAud: 0, ...more };
      // The client turns each value into text, so undefined would be sent as that very word. This
      // also lets a caller drop a field by giving it as undefined in more.
      const told = Object.entries(posted).filter(([, value]) => value !== undefined);
      return ask(`/${serverModule}/save`, Object.fromEntries(told) as Fields);
    },
  };
}
