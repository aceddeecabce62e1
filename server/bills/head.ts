import { type BillKind, type GoodsBillKind, type Partner, partnerTitles } from "../../contract/bills";
import { each } from "../../contract/each";
import type { KeptFields } from "../../contract/replies/loadedBills";
import { isNotOff, isOn, placesOf } from "../../contract/sysCfg";
import type { Call, Fields } from "../calls/call";
import { idOf, isTime, textOf } from "../calls/fields";
import { demandGrant } from "../calls/grants";
import { readSettings, sysCfg } from "../company";
import type { Row } from "../db/database";
import { Refusal } from "../refusal";
import { findBill, type BillRow, type LineRow } from "./bill";
import { workOut, type Figures, type LineAmount } from "./figures";
import { warehouseGrant, type GoodsBillFacts } from "./kinds";

/** The kinds that keep a field as it was posted, and hand it back. */
export const keptBy: Record<keyof KeptFields, readonly [GoodsBillKind, ...GoodsBillKind[]]> = {
  delivery: ["sale", "sor"],
  deliverytime: ["sale", "sor"],
  deliveryname: ["sale", "sor"],
  deliverymobile: ["sale", "sor"],
  deliveryaddress: ["sale", "sor"],
  syncDev: ["sale", "sor"],
  saleopen: ["sale"],
  invoice_open: ["purchase"],
};

/** As the JSON that is stored; what belongs to another kind is left out. */
export function keptFields(kind: GoodsBillKind, fields: Fields) {
  const names = Object.keys(keptBy) as (keyof KeptFields)[];
  const posted = names.filter((name) => keptBy[name].includes(kind) && fields[name] !== undefined);
  return JSON.stringify(each(posted, (name) => textOf(fields, name)));
}

function timeOf(fields: Fields): string {
  const time = (fields.time ?? "").trim();
  if (!time) throw new Refusal("请选择单据日期");
  if (!isTime(time)) throw new Refusal("单据日期不正确");
  return time;
}

/** A record that the bill names, if the caller may use it. */
export function grantedId(
  call: Call,
  kind: "user" | "warehouse" | "db_warehouse" | "account" | Partner,
  field: string = kind,
): number | null {
  const id = idOf(call.fields, field);
  if (id && !(kind === "user" && id === call.user.id)) demandGrant(call.db, call.user, kind, id);
  return id;
}

/** Where makers are not chosen, a bill is made in one's own name, and keeps the one it has. */
function demandMaker({ db, user, fields }: Call, maker: number) {
  if (maker === user.id || readSettings(db).user_opt === "1") return;
  const stored = db.get<{ user: number }>("SELECT user FROM bill WHERE id = ?", idOf(fields));
  if (stored?.user !== maker) throw new Refusal("制单人不可选择");
}

/** What every kind of bill has. */
export function readCommon(call: Call, kind: BillKind, partner?: Partner) {
  const { fields } = call;
  const number = textOf(fields, "number", { most: 50, label: "单号" }).trim();
  if (!number) throw new Refusal("请输入单号");
  const user = grantedId(call, "user");
  if (!user) throw new Refusal("请选择制单人");
  demandMaker(call, user);
  const party = partner && grantedId(call, partner);
  if (partner && !party) throw new Refusal(`请选择${partnerTitles[partner]}`);
  return {
    kind,
    number,
    time: timeOf(fields),
    user,
    ...(partner && { [partner]: party }),
    data: textOf(fields, "data", { most: 600, label: "备注" }),
    files: textOf(fields, fields.files === undefined ? "file" : "files", { most: 5000, label: "图片" }),
  };
}

/** The bill that this one is made from. It comes with the first save; an edit keeps the stored one. */
function readSource(call: Call, { source }: GoodsBillFacts): number | null {
  const id = source && idOf(call.fields, source.field);
  if (!id) return null;
  const found = findBill(call, source.kind, { id });
  if (!found.approved) throw new Refusal("原单据未审核");
  if (found.is_stop) throw new Refusal("原单据已终止");
  return id;
}

/** Switched off, it is not asked for: a stored bill stays with who made the sale. */
function readSalesman({ db, fields }: Call, kind: BillKind, saved?: BillRow): number | null {
  const feature = kind === "sor" ? "isCanSalesmanSor" : "isCanSalesman";
  return saved && !isNotOff(sysCfg(db)[feature]) ? saved.salesman : idOf(fields, "salesman");
}

/** What a customer has paid with stored value stays paid, though a screen without that feature does not tell it. */
function readBalance({ db, fields }: Call, saved?: BillRow): string | undefined {
  const isUntold = fields.balance === undefined && !isOn(sysCfg(db).isCanCz);
  return isUntold && saved?.customer === idOf(fields, "customer") ? saved?.balance : fields.balance;
}

export function readGoodsHead(
  call: Call,
  kind: GoodsBillKind,
  facts: GoodsBillFacts,
  lines: (LineAmount & Pick<LineRow, "warehouse">)[],
  saved?: BillRow,
) {
  const { db, fields } = call;
  const common = readCommon(call, kind, facts.partner);
  const account = facts.pays ? grantedId(call, "account") : null;
  if (facts.pays && !account) throw new Refusal("请选择结算账户");
  const to_warehouse = ["across", "made"].includes(facts.goods)
    ? grantedId(call, warehouseGrant(facts), "towarehouse")
    : null;
  const warehouse = grantedId(call, warehouseGrant(facts), "warehouse");
  if (facts.goods === "across") {
    if (!to_warehouse) throw new Refusal("请选择入库仓库");
    const from = [warehouse, ...lines.map((line) => line.warehouse)];
    if (from.includes(to_warehouse)) throw new Refusal("出入库不能相同");
  }
  const places = placesOf(readSettings(db).price_decimal_digits);
  const posted: Partial<Record<keyof Figures, string>> = { ...fields, balance: readBalance(call, saved) };
  const figures = workOut(facts, lines, posted, places, saved);
  return {
    ...common,
    ...figures,
    account,
    warehouse,
    to_warehouse,
    ...(!idOf(fields) && { source: readSource(call, facts) }),
    salesman: readSalesman(call, kind, saved),
    price_type: fields.priceType === "2" ? 2 : 1,
    pagetype: fields.pagetype === "1" ? 1 : 0,
    posted: keptFields(kind, fields),
  } satisfies Row;
}
