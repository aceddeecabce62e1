/*
 * Describes warehouses as a kind of record and answers their calls. The usual verbs are spread
 * first, then those for stopping, then the ones written here, so the later wins where names meet.
 * `lists` builds on the usual list and adds the stock of one goods when asked.
 */
import type { Answers } from "../calls/call";
import { idOf } from "../calls/fields";
import { granted, grantNew } from "../calls/grants";
import { basicsRights } from "../records/dictionary";
import { own, remark, textFields, type RecordKind } from "../records/kind";
import { partnerSearch } from "../records/partner";
import { namesOf } from "../records/names";
import { stateOf, stopVerbs } from "../records/state";
import { recordVerbs } from "../records/verbs";

export const warehouse: RecordKind<"warehouse"> = {
  table: "warehouse",
  title: "仓库",
  rights: basicsRights,
  fields: { ...textFields("name", "number", "contacts", "tel", "add"), data: remark },
  search: partnerSearch,
  row: own("id", "name", "number", "tel", "is_def", "is_stop"),
  stopped: "is_stop",
  hasDefault: true,
  grant: "warehouse",
  // The list is limited by one of two separate grants; the fields of the call decide which.
  listGrant: ({ isDb, module }) =>
    isDb === "1" || module === "allocation" || module === "packdis" ? "db_warehouse" : "warehouse",
  // An edit carries an id and is passed over; only the maker of a new warehouse is given it under
  // `db_warehouse`.
  afterSave({ db, user, fields }, id) {
    if (!idOf(fields)) grantNew(db, user, "db_warehouse", id);
  },
};

interface Stock {
  warehouse: number;
  stock: string;
}

const verbs = recordVerbs(warehouse);

export default {
  ...verbs,
  ...stopVerbs(warehouse),
  lists: {
    right: "login",
    /** `id` is that of a goods, whose stock the rows then show. */
    read(call) {
      const answer = verbs.lists.read(call);
      const goods = idOf(call.fields);
      if (!goods) return answer;
      // One query sums the goods for all warehouses, instead of one for each row.
      const stocks = call.db.all<Stock>(
        "SELECT warehouse, decimal(sum(amount)) AS stock FROM stock WHERE goods = ? GROUP BY warehouse",
        goods,
      );
      // A warehouse without stock rows is missing from the grouped result and counts as 0.
      const stockIn = (id: number) => stocks.find(({ warehouse }) => warehouse === id)?.stock ?? "0";
      return { ...answer, info: answer.info.map((row) => ({ ...row, stock: stockIn(row.id) })) };
    },
  },
  all: {
    right: "login",
    look: ({ db, user }) => ({
      info: namesOf(db, "warehouse", [["is_stop = 0"], granted(db, user, "warehouse", "id")]),
    }),
  },
  state: { right: "login", look: (call) => ({ info: { info: stateOf(call, warehouse).info } }) },
} satisfies Answers<"warehouse">;
