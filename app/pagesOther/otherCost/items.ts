import { accAdd, type Named } from "@/trait";

/** An expense of a bill, as it travels with it. */
export interface OtherCostItem {
  type: string | number;
  account: string | number;
  money: string | number;
  data: string;
}
export const blankItem = (): OtherCostItem => ({ type: "", account: "", money: "", data: "" });

export function readItems(json: string | undefined): OtherCostItem[] {
  if (!json) return [blankItem()];
  return (JSON.parse(json) as Partial<OtherCostItem>[]).map((item) => ({ ...blankItem(), ...item }));
}

/** What the items come to; what is no number counts nothing. */
export const totalOf = (items: readonly OtherCostItem[]) =>
  items.reduce((sum, { money }) => accAdd(sum, Number.isFinite(Number(money)) ? money || 0 : 0), 0);

/** The first line with an amount that does not say what it is for, or who paid it. */
export function faultOf(items: readonly OtherCostItem[]): string | undefined {
  for (const [at, { type, account, money }] of items.entries()) {
    if (money === "") continue;
    if (!type) return `第${at + 1}行请选择类型`;
    if (!account) return `第${at + 1}行请选择账户`;
  }
  return undefined;
}

export const nameIn = (records: readonly Named[], id: string | number) =>
  records.find((record) => String(record.id) === String(id))?.name ?? "";
