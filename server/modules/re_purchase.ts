import { conversion } from "../bills/convert";
import { goodsBillVerbs } from "../bills/goodsVerbs";
import type { Answers } from "../calls/call";

export default {
  ...goodsBillVerbs("rePurchase"),
  getInfoByPurchase: conversion({ from: "purchase", to: "rePurchase", field: "id" }),
} satisfies Answers<"re_purchase">;
