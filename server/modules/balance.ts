/*
 * Lists the movements of customers' stored value. The query comes from the shared ledger, extended
 * here by the maker, the kind of movement and filters on the bill. Each row is then shaped into an
 * incoming or an outgoing amount.
 */
import type { StoredValue } from "../../contract/replies/ledgers";
import { chosen, ledger, mayOpen, type Movement } from "../books/ledger";
import type { Answers } from "../calls/call";
import { list } from "../calls/lists";
import { tellers } from "../calls/tells";
import { contains, nameOf } from "../records/kind";

/**
 * A module that is not named here is shown with an empty type.
 */
const names: Record<string, string> = { store: "储值单", sale: "销售单" };

export default {
  lists: {
    right: "customer_form",
    read(call) {
      const { money } = tellers(call);
      // The conditions of the ledger are taken out of the spread, because the list below has to
      // add its own to them instead of replacing them.
      const { where, ...stored } = ledger(call, "stored", "customer", "customer");
      const kind = chosen(call.fields.type);
      // The module decides the column and the sign decides set. A store row of -30 keeps its sign
      // in inTotal, while a sale row of -30 shows 30 in out_money; both have set 2. The ifnull
      // calls let the text filters work on rows whose bill gives null.
      return list(
        call,
        {
          ...stored,
          columns: `${stored.columns}, ${nameOf("user", "bill.user")} AS maker`,
          where: [...(where ?? []), kind && ["book.module = ?", kind]],
          filters: {
            ...stored.filters,
            number: contains("ifnull(bill.number, '')"),
            data: contains("ifnull(bill.data, '')"),
            user: "bill.user = ?",
            keyword: contains("ifnull(bill.number || char(10) || bill.data, '')"),
          },
        },
        ({ module, amount, bill, time, number, remark, maker }: Movement & { maker: string }): StoredValue => ({
          type: names[module] ?? "",
          typeOr: module,
          set: amount.startsWith("-") ? "2" : "1",
          inTotal: module === "store" ? money(amount, "free") : "",
          out_money: module === "store" ? "" : money(amount.replace("-", ""), "free"),
          number,
          class: bill ?? "",
          userinfo: maker ? { name: maker } : null,
          time,
          data: remark,
          root: mayOpen(call.user, module),
        }),
      );
    },
  },
} satisfies Answers<"balance">;
