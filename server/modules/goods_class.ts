import type { Module } from "../calls/call";
import { classKind, classVerbs } from "../records/classes";

export const goodsClass = classKind("goods_class", "商品分类");

export default {
  ...classVerbs(goodsClass),
  allTopEst: {
    right: "login",
    run: ({ db }) => ({ info: db.all("SELECT id, name FROM goods_class WHERE pid IS NULL ORDER BY id") }),
  },
} satisfies Module;
