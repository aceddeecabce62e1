import { conversion } from "../bills/convert";
import { goodsBillVerbs } from "../bills/goodsVerbs";
import type { Module } from "../calls/call";

export default {
  ...goodsBillVerbs("sale"),
  getInfoBySor: conversion({ from: "sor", to: "sale", field: "sorId" }),
  getInfoBySale: conversion({ from: "sale", to: "sale", field: "id" }),
  toPurchase: conversion({ from: "sale", to: "purchase", field: "id", column: () => "buy" }),
} satisfies Module;
