import type { Coded, Named } from "../named";
import type { PriceName } from "../prices";

type Texts<Names extends string> = Record<Names, string>;
type Partner = Texts<
  "name" | "number" | "contacts" | "tel" | "add" | "bank" | "account" | "tax" | "other" | "email" | "data"
>;
/** Ids of other records. */
type Links<Names extends string> = Record<Names, number | null>;
type Linked<Names extends string> = Record<`${Names}Info`, Named | null>;

/** What is stored of a record, by its module: the editor loads it, and posts it back. */
export interface Records {
  unit: Texts<"name" | "number" | "data">;
  brand: Texts<"name" | "number" | "data">;
  attribute: Texts<"name" | "data">;
  /** A value of an attribute. */
  attr: Texts<"name">;
  goods_class: Texts<"name" | "data">;
  customer_class: Texts<"name" | "data">;
  supplier_class: Texts<"name" | "data">;
  gp_type: Texts<"name" | "data">;
  costtype: Texts<"name" | "data">;
  salesman: Texts<"name" | "data">;
  merchant: Omit<Partner, "other" | "email">;
  warehouse: Texts<"name" | "number" | "contacts" | "tel" | "add" | "data">;
  account: Texts<"name" | "number" | "createtime" | "data">;
  customer: Partner & Texts<"birthday"> & Links<"class" | "grade" | "salesman">;
  supplier: Partner & Links<"class">;
  user: Texts<"name" | "user" | "img" | "data"> & Links<"merchant">;
  goods: Texts<"name" | "number" | "spec" | "code" | "location" | "data" | "imgs" | "quality_type"> &
    Texts<PriceName | "stocktip" | "integral"> &
    Links<"class" | "brand" | "unit"> &
    Record<"quality_day" | "quality_tips_day" | "productstate", number>;
}
export type RecordModule = keyof Records;

/** What a loaded one tells besides. */
interface WorkedOut {
  gp_type: { type: Coded };
  account: Texts<"initial">;
  customer: Linked<"class" | "grade" | "salesman"> & Texts<"begin_arrears" | "arrears" | "balance" | "integral">;
  supplier: Linked<"class"> & Texts<"begin_arrears" | "arrears">;
}
export type StoredRecord<Module extends RecordModule> = Named & { version: number } & Records[Module];
export type LoadedRecord<Module extends RecordModule> = StoredRecord<Module> &
  (Module extends keyof WorkedOut ? WorkedOut[Module] : unknown);

type WithDefault = Named & { is_def: number; is_stop: number };
/** A record in its list, and as who chooses it takes it along. */
export interface RecordRows {
  unit: Named & Texts<"number">;
  brand: Named & Texts<"number">;
  attribute: Named & Texts<"data">;
  attr: Named;
  goods_class: Named;
  customer_class: Named;
  supplier_class: Named;
  gp_type: Named;
  costtype: Named & Texts<"data">;
  salesman: Named & Texts<"data">;
  merchant: Named & Texts<"number" | "tel">;
  /** `stock` is that of the goods that was asked for. */
  warehouse: WithDefault & Texts<"number" | "tel"> & { stock?: string };
  account: WithDefault & Texts<"number" | "balance">;
  customer: WithDefault & Texts<"contacts" | "tel" | "salesmanName" | "arrears" | "balance" | "integral">;
  supplier: WithDefault & Texts<"contacts" | "tel" | "arrears">;
  user: Named & Texts<"user" | "img">;
}
export type ListedModule = keyof RecordRows;

/** What a new bill begins with. `num` 1: `info` is the only one there is, or the default one. */
export interface FirstChoice {
  num: number;
  info: Named | { id?: undefined };
}

/** Where a customer has goods delivered. */
export type CustomerAddress = Texts<"contacts" | "tel" | "add" | "img"> & { id: number };

/** How one kind of bill is numbered, also in words. */
type NumberRule = Named & Texts<"rule" | "prefix" | "len" | "year" | "month" | "day" | "rand"> & { version: number };

/** The letterhead of a shop's papers. */
type Letterhead = Texts<"name" | "add" | "data">;

type Loaded = { [Module in Exclude<ListedModule, "user"> as `/${Module}/getInfo`]: LoadedRecord<Module> };
type Listed = { [Module in ListedModule as `/${Module}/lists`]: RecordRows[Module] };
type ClassModule = "goods_class" | "customer_class" | "supplier_class";

/** Both are asked for. */
type Warehouse = "warehouse" | "Warehouse";

export interface RecordReplies
  extends
    Loaded,
    Record<`/${"customer" | "supplier" | "account" | "salesman" | "gp_type"}/state`, FirstChoice>,
    Record<`/${ClassModule}/getCrumb`, Named[]>,
    Record<`/${Warehouse}/all`, Named[]>,
    Record<`/${Warehouse}/state`, Pick<FirstChoice, "info">> {
  "/user/getInfo": Named &
    Texts<"user" | "merchant_name" | "img" | "data"> & { merchant: number | ""; version: number };
  "/number_rule/getInfo": NumberRule;
  "/merchant/lists": RecordRows["merchant"][];
  "/merchant/getRiseInfo": Letterhead;
  "/customer_grade/all": Named[];
  "/goods_class/allTopEst": Named[];
  "/goods_class/getChild": { list: Named[]; crumb: Named[] };
  "/costtype/getTypeAccount": Record<"typeList" | "accountList", Named[]>;
}
export interface RecordLists extends Listed {
  "/customer/customer_add_list": CustomerAddress;
  "/number_rule/lists": NumberRule;
}
