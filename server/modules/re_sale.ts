/*
 * Puts together the verbs for sale returns: goods bill, public view, and starting a return from a
 * sale.
 */
import { conversion } from "../bills/convert";
import { goodsBillVerbs } from "../bills/goodsVerbs";
import { publicView } from "../bills/publicView";
import type { Answers } from "../calls/call";

export default {
  ...goodsBillVerbs("reSale"),
  ...publicView("reSale"),
  getInfoBySale: conversion({ from: "sale", to: "reSale", field: "id" }),
} satisfies Answers<"re_sale">;
