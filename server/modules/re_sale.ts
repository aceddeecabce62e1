import { conversion } from "../bills/convert";
import { goodsBillVerbs } from "../bills/goodsVerbs";
import type { Answers } from "../calls/call";

export default {
  ...goodsBillVerbs("reSale"),
  getInfoBySale: conversion({ from: "sale", to: "reSale", field: "id" }),
} satisfies Answers<"re_sale">;
