/*
 * Gathers the definitions of the record kinds under the names of their modules, so that code can
 * go through them or pick one by name.
 */
import type { RecordModule } from "../../contract/replies/records";
import { goodsKind } from "../goods/save";
import { account } from "../modules/account";
import { attr } from "../modules/attr";
import { attribute } from "../modules/attribute";
import { brand } from "../modules/brand";
import { costtype } from "../modules/costtype";
import { customer } from "../modules/customer";
import { customerClass } from "../modules/customer_class";
import { goodsClass } from "../modules/goods_class";
import { gpType } from "../modules/gp_type";
import { merchant } from "../modules/merchant";
import { salesman } from "../modules/salesman";
import { supplier } from "../modules/supplier";
import { supplierClass } from "../modules/supplier_class";
import { unit } from "../modules/unit";
import { user } from "../modules/user";
import { warehouse } from "../modules/warehouse";
import type { SearchedKind } from "./kind";

/**
 * The type demands an entry for every RecordModule, so a new module does not compile until it is
 * added here. Through it only the table, the search columns and the stop column are visible, not
 * how a kind is saved.
 */
export const allKinds: Record<RecordModule, SearchedKind> = {
  unit,
  brand,
  attribute,
  attr,
  goods_class: goodsClass,
  customer_class: customerClass,
  supplier_class: supplierClass,
  gp_type: gpType,
  costtype,
  salesman,
  merchant,
  warehouse,
  account,
  customer,
  supplier,
  user,
  goods: goodsKind,
};
