import { billKinds, type BillKind, type GoodsBillKind, type MoneyBillKind, type TabRow } from "../../contract/bills";
import { cut, exact } from "../../contract/decimal";
import { isOn, placesOf } from "../../contract/sysCfg";
import { Change } from "../books/change";
import type { Answer, Call, Fields } from "../calls/call";
import { idOf, jsonOf, textOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { demandGrant } from "../calls/grants";
import { demandNewest } from "../calls/version";
import { readSettings } from "../company";
import { toUnits } from "../db/amount";
import { isBrokenLink, type Row } from "../db/database";
import { freeNumber, takeNumber } from "../numbers";
import { Refusal } from "../refusal";
import { findBill, linesOf, type BillRow } from "./bill";
import { book, checkPrices, unbook } from "./booking";
import { pointsField } from "./figures";
import { readGoodsHead } from "./head";
import { goodsBillFacts, isMoneyKind, moneyBillFacts, titleOf, warehouseGrant, type GoodsBillFacts } from "./kinds";
import { readLines, shortTitle } from "./lines";
import { demandPartnerOfReturns, demandUnused, releaseUnfit } from "./links";
import { settle } from "./money";
import { readMoneyBill } from "./moneyHead";
import { demandOpen, demandPartner, demandReturnable, isOrder } from "./orders";
import { readOtherBill } from "./otherHead";
import { pointsFor } from "./points";

interface Expense {
  type: string | number;
  account: string | number;
  money: string | number;
  data?: string;
}

function readExpenses({ db, user, fields }: Call, facts: GoodsBillFacts) {
  const side = facts.partner === "customer" ? 1 : 2;
  const places = placesOf(readSettings(db).price_decimal_digits);
  // The editor hands over lines without an amount, too: they cost nothing.
  const items = jsonOf<Expense[]>(fields, "other_cost", []).filter(({ money }) => toUnits(money ?? 0));
  return items.map(({ type, account, money, data = "" }, at) => {
    const typeId = idOf({ id: String(type) });
    const accountId = idOf({ id: String(account) });
    if (!typeId || !accountId || (toUnits(money) ?? 0) < 0) throw new Refusal("单据支出填写不完整");
    if (!db.get("SELECT 1 FROM costtype WHERE id = ? AND type = ?", typeId, side)) {
      throw new Refusal("单据支出类型不正确");
    }
    demandGrant(db, user, "account", accountId);
    return {
      place: at,
      type: typeId,
      account: accountId,
      money: String(cut(money, places)),
      data: String(data).slice(0, 200),
    };
  });
}

export function writeHead(
  { db, fields }: Call,
  former: BillRow | undefined,
  head: Row & { kind: BillKind; number: string },
) {
  const word = billKinds[head.kind].numberPrefix;
  if (head.number !== former?.number) {
    takeNumber(db, word, head.number, former ? "" : textOf(fields, "new_token"));
    if (former) freeNumber(db, word, former.number);
  }
  if (!former) return db.insert("bill", head);
  db.update("bill", former.id, { ...head, version: former.version + 1 });
  return former.id;
}

function writeParts(call: Call, table: string, bill: number, rows: Row[]) {
  call.db.run(`DELETE FROM ${table} WHERE bill = ?`, bill);
  for (const row of rows) call.db.insert(table, { bill, ...row });
}

function writeGoodsBill(call: Call, kind: GoodsBillKind, former?: BillRow): number {
  const { db, fields } = call;
  const facts = goodsBillFacts(kind);
  const tab = jsonOf<TabRow[]>(fields, "tab", []);
  const made = facts.goods === "made" ? jsonOf<TabRow[]>(fields, "tab1", []) : [];
  if (!tab.length || (facts.goods === "made" && !made.length)) throw new Refusal("请选择商品");
  const saved = former && linesOf(db, former.id);
  const sourceId = former?.source ?? (facts.source ? idOf(fields, facts.source.field) : null);
  const source = sourceId ? linesOf(db, sourceId) : [];
  const lines = readLines(db, facts, tab, { saved, source });
  // The rows of both tables are numbered through.
  const newGoods = readLines(db, facts, made, { saved, made: 1 }).map((line) => ({
    ...line,
    place: line.place + lines.length,
  }));
  const all = [...lines, ...newGoods];
  for (const warehouse of new Set(all.map((line) => line.warehouse))) {
    if (warehouse) demandGrant(db, call.user, warehouseGrant(facts), warehouse);
  }
  const head = readGoodsHead(call, kind, facts, lines, former);
  const amount = pointsField(facts);
  const givesPoints = isOn(readSettings(db).integral_open);
  // A saved bill keeps the points that it gave, whatever the company gives today, until its amount changes.
  const keepsPoints = former && (!givesPoints || exact(former[amount]).eq(head[amount]));
  const counted = { id: former?.id, source: former?.source ?? null, ...head };
  const points = keepsPoints ? former.integral_val : pointsFor(db, facts, counted);
  const id = writeHead(call, former, { ...head, integral_val: points, shorttitle: shortTitle(db, all) });
  const party = (facts.partner && head[facts.partner as keyof typeof head]) || null;
  writeParts(
    call,
    "bill_line",
    id,
    all.map((line) => ({ ...line, party })),
  );
  if (facts.expenses) writeParts(call, "bill_expense", id, readExpenses(call, facts));
  return id;
}

function writeMoneyBill(call: Call, kind: MoneyBillKind, former?: BillRow): number {
  const read = moneyBillFacts(kind).isFor ? readOtherBill : readMoneyBill;
  const { head, accounts, items } = read(call, kind, former);
  const id = writeHead(call, former, head);
  const partner = head.supplier ? "supplier" : "customer";
  writeParts(call, "bill_account", id, accounts);
  writeParts(
    call,
    "settlement",
    id,
    items.map((row) => ({ partner, ...row })),
  );
  return id;
}

/**
 * Whether a new bill is to be saved. `method` tells it: "direct" is the first save of a bill, "btn" a further one, "exa"
 * a further one that approves it, too. The right to save follows this, so it must not differ from what the save does.
 */
export function isNew(fields: Fields): boolean {
  return fields.method ? fields.method === "direct" : !idOf(fields);
}

/** The bill as it is stored; undefined for a new one. */
function formerOf(call: Call, kind: BillKind): BillRow | undefined {
  const { fields } = call;
  const id = idOf(fields);
  if (isNew(fields)) {
    if (id) throw new Refusal("单据已保存，请重新打开");
    return undefined;
  }
  if (!id) throw new Refusal("单据不存在");
  const former = findBill(call, kind, { id });
  demandNewest(fields, former.version);
  // Only a save that approves it again may change a bill in force.
  if (former.approved && fields.method !== "exa") throw new Refusal("单据已审核，不能修改");
  return former;
}

/** A count of stock is saved by itself. */
export type SavedKind = GoodsBillKind | MoneyBillKind;

/** Saves a bill and puts it in force where that is asked for or the company's habit. */
export function saveBill(call: Call, kind: SavedKind): Answer {
  const { db, fields } = call;
  const former = formerOf(call, kind);
  const change = new Change(db);
  if (former) demandUnused(db, former, "save");
  const formerLines = former && linesOf(db, former.id);
  // A bill in force leaves the books as it was and enters them again as it is now.
  if (former?.approved) unbook(db, change, former);
  try {
    const id = isMoneyKind(kind) ? writeMoneyBill(call, kind, former) : writeGoodsBill(call, kind, former);
    const bill = db.get<BillRow>("SELECT * FROM bill WHERE id = ?", id)!;
    demandPartner(db, bill);
    if (former) demandPartnerOfReturns(call, former, bill);
    // Money bills that no longer fit go first: what they had used of a receipt's advance is then its own again.
    if (former) releaseUnfit(call, change, bill);
    const isBooked = fields.method === "exa" || readSettings(db).auto_auditing === "1";
    // Asked before the booking, which counts this bill's own goods as delivered. One that was in force had its share.
    const comesInForce = isBooked && !former?.approved;
    if (!former || comesInForce) demandOpen(db, bill);
    // What is asked of a draft here, `book` asks by itself.
    if (isBooked) book(db, change, bill);
    else if (isMoneyKind(kind)) settle(db, kind, bill);
    else checkPrices(db, bill);
    // Its returns may have brought back more than the changed bill still holds.
    if (formerLines && !isMoneyKind(kind) && !isOrder(kind)) demandReturnable(db, bill, formerLines);
    // The stock is looked at last: in between, the bill's goods were out of the books.
    change.judge();
    writeLog(call, `${former ? "修改" : "新增"}${isBooked ? "并审核" : ""}${titleOf(kind)}【${bill.number}】`);
  } catch (error) {
    throw isBrokenLink(error) ? new Refusal("所选资料不存在，请重新选择") : error;
  }
  return { info: "保存成功" };
}
