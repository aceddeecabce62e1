/*
 * Serves the goods classes: the shared class verbs, plus two look-ups for walking the tree a level
 * at a time.
 */
import type { Named } from "../../contract/named";
import type { Answers } from "../calls/call";
import { idOf } from "../calls/fields";
import { classKind, classVerbs, wayTo } from "../records/classes";

export const goodsClass = classKind("goods_class", "商品分类");

export default {
  ...classVerbs(goodsClass),
  allTopEst: {
    right: "login",
    look: ({ db }) => ({ info: db.all<Named>("SELECT id, name FROM goods_class WHERE pid IS NULL ORDER BY id") }),
  },
  getChild: {
    right: "login",
    look({ db, fields }) {
      const pid = idOf(fields, "pid");
      // IS, unlike =, also matches a null pid, which then lists the top classes just as allTopEst
      // does.
      const list = db.all<Named>("SELECT id, name FROM goods_class WHERE pid IS ? ORDER BY id", pid);
      return { info: { list, crumb: wayTo(db, "goods_class", pid) } };
    },
  },
} satisfies Answers<"goods_class">;
