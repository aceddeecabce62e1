/*
 * Assembles the verbs of sale bills from shared makers and adds three conversions: sor to sale,
 * sale to sale, and sale to purchase.
 */
import { conversion } from "../bills/convert";
import { goodsBillVerbs } from "../bills/goodsVerbs";
import { lineListVerb } from "../bills/lineList";
import { publicView } from "../bills/publicView";
import type { Answers } from "../calls/call";
import { dataStatus, mainFieldStatus } from "../goods/lineSettings";

/**
 * Where two spreads carry the same verb the later one wins, so their order matters.
 */
export default {
  ...goodsBillVerbs("sale"),
  ...publicView("sale"),
  infoLists: lineListVerb("sale"),
  ...dataStatus,
  ...mainFieldStatus,
  getInfoBySor: conversion({ from: "sor", to: "sale", field: "sorId" }),
  getInfoBySale: conversion({ from: "sale", to: "sale", field: "id" }),
  toPurchase: conversion({ from: "sale", to: "purchase", field: "id", column: () => "buy" }),
} satisfies Answers<"sale">;
