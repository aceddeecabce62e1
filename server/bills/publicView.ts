import { priceSide, type BillKind, type Partner } from "../../contract/bills";
import { under } from "../../contract/debts";
import type { SharedBill, SharedLine } from "../../contract/replies/sharedBill";
import { exact } from "../../contract/decimal";
import { balance } from "../books/books";
import { settledOf } from "../books/openItems";
import type { Call, Module } from "../calls/call";
import { hides, tellers } from "../calls/tells";
import { named } from "../records/names";
import { Refusal } from "../refusal";
import { opensBill, shareCode } from "../shares";
import { linesOf, type BillRow } from "./bill";
import { amountOf, sumOf, totalOf } from "./figures";
import { showLine } from "./load";

const views = {
  sale: { partner: "customer", price: "discountprice" },
  reSale: { partner: "customer", price: "price" },
  purchase: { partner: "supplier", price: "price" },
  rePurchase: { partner: "supplier", price: "price" },
} as const satisfies Partial<Record<BillKind, { partner: Partner; price: keyof SharedLine }>>;
type SharedKind = keyof typeof views;
const isShared = (kind: BillKind): kind is SharedKind => Object.hasOwn(views, kind);

/**
 * Opens the public view of a bill. Nobody gets one whose prices are hidden from him: the view would show them. A paper
 * that loads the bill asks for none.
 */
export function shareStrOf({ db, user, verb }: Call, { id, kind }: BillRow): string {
  if (verb !== "getInfo" || !isShared(kind)) return "";
  return hides(user, priceSide(kind)) ? "" : encodeURIComponent(shareCode(db, { bill: id }));
}

/** What a customer or supplier sees of his bill, without a login: the bill as it is now. */
function showBill(call: Call, kind: SharedKind): SharedBill {
  const { db, fields } = call;
  const { partner, price } = views[kind];
  const { encodeStr = "", number = "" } = fields;
  const bill = db.get<BillRow>("SELECT * FROM bill WHERE kind = ? AND number = ?", kind, number);
  if (!bill || !opensBill(db, encodeStr, bill)) throw new Refusal("分享码不正确或已失效");
  const { quantity, ...write } = tellers(call);
  const money = (amount: string) => write.money(amount, priceSide(kind));
  const lines = linesOf(db, bill.id);
  const isBack = kind === "reSale" || kind === "rePurchase";
  const due = isBack ? bill.actual : bill.total_sum;
  // Arrears shrink by a return; here it is told what is still to be given back, below 0 where it was too much.
  const debt = exact(bill.debt)
    .minus(settledOf(db, partner, bill.id))
    .times(isBack ? -1 : 1)
    .toFixed();
  const party = {
    name: named(db, partner, bill[partner])?.name ?? "",
    arrears: money(balance(db, partner, bill[partner] ?? 0)),
  };
  return {
    class: {
      customerinfo: partner === "customer" ? party : undefined,
      supplierinfo: partner === "supplier" ? party : undefined,
      number: bill.number,
      time: bill.time,
      total_sum: money(bill.total_sum),
      deposit: money(bill.deposit),
      discount: money(bill.discount),
      cost: money(bill.cost),
      actual: money(bill.actual),
      money: money(exact(due).minus(debt).toFixed()),
      debt: money(debt),
    },
    infoList: lines.map((line) => {
      const {
        name,
        img,
        imgBig,
        number: code,
        brandName,
        spec,
        location,
        unitName,
        attrStr,
        is_package,
        ...shown
      } = showLine(db, line);
      return {
        goodsinfo: {
          name,
          img,
          imgBig,
          number: code,
          spec,
          location,
          brandinfo: brandName ? { name: brandName } : null,
          unitinfo: unitName ? { name: unitName } : null,
        },
        // What one piece came to, so that the line adds up.
        ...under(price, money(line.tax_discountprice ?? line.discountprice)),
        attrStr,
        is_package,
        nums: quantity(shown.nums),
        total: money(amountOf(line).toFixed()),
      };
    }),
    totalNums: quantity(sumOf(lines.map(({ nums }) => nums)).toFixed()),
    totalPrice: money(totalOf(lines).toFixed()),
  };
}

export const publicView = (kind: SharedKind) =>
  ({ shareDetail: { right: "open", read: (call) => ({ info: showBill(call, kind) }) } }) satisfies Module;
