/*
 * Puts together the verbs for purchases: the goods bill verbs, the public view, the line list and
 * the data status, with conversions that start a new bill from an existing one.
 */
import { conversion } from "../bills/convert";
import { goodsBillVerbs } from "../bills/goodsVerbs";
import { lineListVerb } from "../bills/lineList";
import { publicView } from "../bills/publicView";
import type { Answers } from "../calls/call";
import { dataStatus } from "../goods/lineSettings";

export default {
  ...goodsBillVerbs("purchase"),
  ...publicView("purchase"),
  infoLists: lineListVerb("purchase"),
  ...dataStatus,
  getInfoByBor: conversion({ from: "bor", to: "purchase", field: "borId" }),
  getInfoByPurchase: conversion({ from: "purchase", to: "purchase", field: "id" }),
  toSale: conversion({
    from: "purchase",
    to: "sale",
    field: "id",
    // For a sale of type "ls" the price comes from the retail column, for any other from `sell`.
    column: ({ fields }) => (fields.saleType === "ls" ? "retail" : "sell"),
  }),
} satisfies Answers<"purchase">;
