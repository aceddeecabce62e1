import { chosen, ledger, mayOpen, type Movement } from "../books/ledger";
import type { Module } from "../calls/call";
import { list } from "../calls/lists";
import { writers } from "../calls/texts";

const names: Record<string, string> = { store: "储值单", sale: "销售单" };

export default {
  lists: {
    right: "customer_form",
    run(call) {
      const { money } = writers(call.db);
      const { where, ...stored } = ledger(call, "stored", "customer", "customer");
      const kind = chosen(call.fields.type);
      return list<Movement>(
        call,
        { ...stored, where: [...(where ?? []), kind && ["book.module = ?", kind]] },
        ({ module, amount, bill, time }) => ({
          type: names[module] ?? "",
          typeOr: module,
          set: amount.startsWith("-") ? "2" : "1",
          inTotal: module === "store" ? money(amount) : "",
          out_money: module === "store" ? "" : money(amount.replace("-", "")),
          ...{ number: "", class: bill ?? "", userinfo: null, time, data: "" },
          root: mayOpen(call.user, module),
        }),
      );
    },
  },
} satisfies Module;
