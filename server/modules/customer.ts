/*
 * Describes customers as a record kind and adds verbs for their points and delivery addresses.
 * Debts, stored value and points are not fields of the record: they are read as balances of the
 * books. setIntegral therefore changes points by entering a movement, and flowing lists those
 * movements. The address verbs work on a table of their own and find the customer through
 * findRecord first or for the log.
 */
import { pointCodes } from "../../contract/ledgers";
import type { CustomerAddress } from "../../contract/replies/records";
import type { Answers } from "../calls/call";
import { idOf, now, textOf } from "../calls/fields";
import { list } from "../calls/lists";
import { writeLog } from "../calls/log";
import { balance, balanceOf, enter } from "../books/books";
import { chosen, ledger, madeBy, makerOf, mayOpen, billColumns, type Made } from "../books/ledger";
import { openArrears, opening } from "../books/openings";
import { readCompany } from "../company";
import { toUnits } from "../db/amount";
import { contains, date, inClass, nameOf, own, reference, remark, textFields, type RecordKind } from "../records/kind";
import { named } from "../records/names";
import { partnerSearch, partnerTexts } from "../records/partner";
import { stopVerbs } from "../records/state";
import { findRecord, loadedWith, recordVerbs } from "../records/verbs";
import { Refusal } from "../refusal";

export const customer: RecordKind<"customer"> = {
  table: "customer",
  title: "客户",
  rights: { add: "customer_add", edit: "customer_edit", del: "customer_del" },
  fields: {
    ...textFields(...partnerTexts),
    class: reference,
    grade: reference,
    salesman: reference,
    birthday: date,
    data: remark,
  },
  search: partnerSearch,
  row: {
    ...own("id", "name", "contacts", "tel", "is_def", "is_stop"),
    salesmanName: nameOf("salesman", "customer.salesman"),
    arrears: balanceOf("customer", "customer.id"),
    balance: balanceOf("stored", "customer.id"),
    integral: balanceOf("points", "customer.id"),
  },
  // The two amounts of money go through the teller; points are no money and stay as they are.
  show: (row, { money }) => ({ ...row, arrears: money(row.arrears, "free"), balance: money(row.balance, "free") }),
  filters: {
    ...Object.fromEntries(["name", "number", "contacts", "tel", "data"].map((name) => [name, contains(name)])),
    class: inClass("class", "customer_class"),
    grade: "grade = ?",
    salesman: "salesman = ?",
  },
  stopped: "is_stop",
  hasDefault: true,
  grant: "customer",
  // Only a save that sends begin_arrears touches the opening debt. An empty text still counts as
  // sent.
  afterSave({ db, fields }, id) {
    if (fields.begin_arrears !== undefined) openArrears(db, "customer", id, fields.begin_arrears);
  },
  // Clears the customer's points movements before the record itself is deleted.
  beforeDelete: ({ db }, id) => db.run("DELETE FROM book_points WHERE party = ?", id),
  opening: "customer",
};

/**
 * Keyed by the codes stored with the movements, so that a listed row finds its name by its type.
 */
const pointTypes: Record<number, string> = {
  [pointCodes.byHand]: "手动操作",
  [pointCodes.exchange]: "积分兑换",
  [pointCodes.sale]: "销售单",
  [pointCodes.reSale]: "销售退货单",
};

export default {
  ...recordVerbs(customer),
  ...stopVerbs(customer),
  getInfo: loadedWith(customer, ({ db }, { id, class: classId, grade, salesman }) => ({
    classInfo: named(db, "customer_class", classId),
    gradeInfo: named(db, "customer_grade", grade),
    salesmanInfo: named(db, "salesman", salesman),
    begin_arrears: balance(db, "customer", id, [opening.customer]),
    arrears: balance(db, "customer", id),
    balance: balance(db, "stored", id),
    integral: balance(db, "points", id),
  })),
  setIntegral: {
    right: "customer_edit",
    run(call) {
      const { db, fields, user } = call;
      const { id, name } = findRecord(call, customer);
      const points = textOf(fields, "integral");
      const isLess = fields.method === "sub";
      if (!isLess && fields.method !== "add") throw new Refusal("操作类型不正确");
      // Text that cannot be read as an amount counts as 0 and is refused together with zero and
      // negative numbers.
      const change = toUnits(points) ?? 0;
      if (change <= 0) throw new Refusal("请输入大于0的数值");
      // Both sides are compared in units, not as texts. Of 50 points, 50 may be taken, but taking
      // 80 is refused.
      if (isLess && change > (toUnits(balance(db, "points", id)) ?? 0)) {
        throw new Refusal(`客户${readCompany(db).intName}不足`);
      }
      // The check above leaves a positive number, so putting a minus in front cannot give a double
      // sign.
      const amount = isLess ? `-${points}` : points;
      // The balance follows from the entries, so no total has to be updated beside this.
      enter(db, "points", {
        party: id,
        amount,
        time: now(),
        type: pointCodes.byHand,
        user: user.id,
        data: textOf(fields, "data"),
      });
      // Logs the number without a sign, as the verb before it already tells the direction.
      writeLog(call, `${isLess ? "减少" : "增加"}客户【${name}】积分${points}`);
      return { info: "操作成功" };
    },
  },
  flowing: {
    right: "customer_form",
    read(call) {
      // where and filters are taken out, so that the list can extend them; the rest of the ledger
      // query is used as it is.
      const { where, filters, ...points } = ledger(call, "points", "customer");
      const type = chosen(call.fields.type);
      // The sign moves into set and leaves the number: -80 is shown as 80 with nod 0. A movement
      // without a bill, such as one made by hand, gets an empty id and 无 as its number.
      return list(
        call,
        {
          ...points,
          columns: `book.*, ${madeBy}, ${billColumns}`,
          where: [...(where ?? []), type && ["book.type = ?", type]],
          filters: { ...filters, user: "book.user = ?", data: contains("book.data"), keyword: contains("book.data") },
        },
        (row: Made & { data: string }) => ({
          type: { nod: row.type, name: pointTypes[row.type] ?? "" },
          set: { nod: row.amount.startsWith("-") ? "0" : "1" },
          integral: row.amount.replace("-", ""),
          typedata: { id: row.bill ?? "", number: row.number || "无" },
          userinfo: makerOf(row),
          time: row.time,
          data: row.data,
          root: mayOpen(call.user, row.module),
        }),
      );
    },
  },
  customer_add_list: {
    right: "login",
    look(call) {
      // The id in the fields is the customer's here. The lookup runs before the list, so an
      // unknown customer is not answered with an empty one.
      const { id } = findRecord(call, customer);
      // The column add is quoted because ADD is a keyword in SQL.
      return list<CustomerAddress, CustomerAddress>(call, {
        columns: `id, contacts, tel, "add", '' AS img`,
        from: "customer_address",
        where: [["customer = ?", id]],
        filters: { keyword: contains(`contacts || char(10) || tel || char(10) || "add"`) },
        sort: { free: { id: "id" } },
        order: "id DESC",
      });
    },
  },
  customer_add_save: {
    right: "customer_add",
    run(call) {
      const { db, fields } = call;
      const { id, name } = findRecord(call, customer);
      const contacts = textOf(fields, "contacts").trim();
      const tel = textOf(fields, "tel").trim();
      const add = textOf(fields, "add").trim();
      // One of the three is enough. They are trimmed first, so spaces alone count as empty.
      if (!contacts && !tel && !add) throw new Refusal("请输入地址");
      db.insert("customer_address", { customer: id, contacts, tel, add });
      writeLog(call, `新增客户【${name}】收货地址`);
      return { info: "保存成功" };
    },
  },
  customer_add_del: {
    right: "customer_del",
    run(call) {
      const { db, fields } = call;
      // Here the id is that of the address, unlike in the two verbs above.
      const address = db.get<{ customer: number }>("SELECT customer FROM customer_address WHERE id = ?", idOf(fields));
      if (!address) throw new Refusal("记录不存在");
      // findRecord takes its id from the fields, so it gets a copy of the call that carries the
      // customer's id in place of the address's.
      const { name } = findRecord({ ...call, fields: { id: String(address.customer) } }, customer);
      db.run("DELETE FROM customer_address WHERE id = ?", idOf(fields));
      writeLog(call, `删除客户【${name}】收货地址`);
      return { info: "删除成功" };
    },
  },
} satisfies Answers<"customer">;
