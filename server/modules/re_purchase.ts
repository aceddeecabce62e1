/*
 * Puts together the verbs for purchase returns: goods bill, public view, and starting a return
 * from a purchase.
 */
import { conversion } from "../bills/convert";
import { goodsBillVerbs } from "../bills/goodsVerbs";
import { publicView } from "../bills/publicView";
import type { Answers } from "../calls/call";

export default {
  ...goodsBillVerbs("rePurchase"),
  ...publicView("rePurchase"),
  getInfoByPurchase: conversion({ from: "purchase", to: "rePurchase", field: "id" }),
} satisfies Answers<"re_purchase">;
