/*
 * Defines goods classes the same way as customer classes, with their own pages.
 */
import { defineClassKind } from "@/components/class-list/kind";

export const goodsClass = defineClassKind({
  record: "goodsClass",
  module: "goods_class",
  title: "商品分类",
  lists: "/pagesBase/goodsClass/lists",
  editor: "/pagesBase/goodsClass/goodsClass",
});
