import { exact, type Numeric } from "@contract/decimal";
import { sumEntered } from "@contract/entered";
import type { AccountShare, OpenBill } from "@contract/replies/loadedBills";
import { placesOf } from "@contract/sysCfg";
import { accAdd, accSub, isZero } from "../../accCalc";
import { decimalPrice, getSysField } from "../global";

type Value = string | number;

const exactSum = (values: Numeric[]) => values.reduce<number>((sum, value) => accAdd(sum, value), 0);
const sumOfShares = (shares: readonly AccountShare[]) => decimalPrice(exactSum(shares.map(({ money }) => money)));
export const exactSettled = (rows: readonly OpenBill[]) => exactSum(rows.map(({ hx_cur }) => hx_cur));

/** What a saved bill has: that stays as it is, whatever places the company has now. */
export interface SavedAmounts {
  money?: Numeric;
  discount?: Numeric;
  /** By the bills that it settles. */
  shares: Record<string, Numeric>;
}
export const sharesOf = (rows: readonly OpenBill[]): SavedAmounts["shares"] =>
  Object.fromEntries(rows.map(({ id, hx_cur }) => [id, hx_cur]));

export function isAsSaved(rows: readonly OpenBill[], shares: SavedAmounts["shares"]): boolean {
  const isSame = ({ id, hx_cur }: OpenBill) => id in shares && accSub(hx_cur, shares[id]) === 0;
  return rows.length > 0 && rows.length === Object.keys(shares).length && rows.every(isSame);
}

/** Sums are cut as a whole, never rounded. `rest` stays as an advance; it is below zero while too much is settled. */
export function workOutTotals(
  money: Numeric,
  discount: Numeric,
  rows: readonly OpenBill[],
  saved: SavedAmounts = { shares: {} },
) {
  const places = placesOf(getSysField("price_decimal_digits"));
  const given = [
    { value: money, saved: saved.money },
    { value: discount, saved: saved.discount },
  ];
  const shares = rows.map(({ id, hx_cur }) => ({ value: hx_cur, saved: saved.shares[id] }));
  const total = sumEntered(given, places).toNumber();
  const settled = sumEntered(shares, places).toNumber();
  return { total, settled, rest: accSub(total, settled) };
}

/** As the editor of several accounts takes and returns it; entries without an account are in the list alone. */
export function splitAccounts(list: readonly AccountShare[]) {
  const named = list.filter(({ account }) => account);
  return {
    accountIdStr: named.map(({ account }) => account).join(","),
    accountNameStr: named.map(({ accountDis }) => accountDis).join(","),
    totalMoney: sumOfShares(list),
    list,
  };
}
export type AccountSplit = ReturnType<typeof splitAccounts>;

/** The picked rows, in pick order. */
export interface OpenBillPick {
  arr: Value[];
  list: OpenBill[];
}
export const pickOf = (list: readonly OpenBill[]): OpenBillPick => ({
  arr: list.map(({ id }) => id),
  list: [...list],
});

/** Rows that stay keep what was typed into them; new ones come last. */
export function mergePick(rows: readonly OpenBill[], { list }: OpenBillPick): OpenBill[] {
  const has = (among: readonly OpenBill[], { id }: OpenBill) => among.some((row) => String(row.id) === String(id));
  return [...rows.filter((row) => has(list, row)), ...list.filter((row) => !has(rows, row))];
}

/** The first row that cannot be settled like this. `label` names its list. */
export function faultOfRows(rows: readonly OpenBill[], label: string): string | undefined {
  for (const [at, { hx_cur, surplus }] of rows.entries()) {
    const share = `${label}第${at + 1}行本次核销`;
    if (isZero(hx_cur)) return `${share}格式有误`;
    if (exact(hx_cur).abs().gt(exact(surplus).abs())) return `${share}不能大于${surplus}`;
  }
  return undefined;
}

/** Keeps rows from the first one on, as far as the amount reaches. */
export function cutRows(rows: readonly OpenBill[], amount: Numeric): OpenBill[] {
  let left = exact(amount);
  const kept: OpenBill[] = [];
  for (const row of rows) {
    if (exact(row.hx_cur).gte(left)) return [...kept, { ...row, hx_cur: left.toFixed() }];
    kept.push(row);
    left = left.minus(exact(row.hx_cur));
  }
  return kept;
}
