import type { OpenBill } from "@contract/replies/loadedBills";
import { handOver, takeBack } from "@/trait/handBacks";
import { partnerTitles } from "@contract/bills";
import { _cfm, _err } from "@/trait/feedback";
import { mergePick, pickOf, type BillOnScreen } from "@/trait/logic/form";
import { jump } from "@/trait/navigation";

/** Which open bills the chooser offers: those that a receipt or payment settles, and the two sides of a write-off. */
export type OpenBillModule = "gather" | "payment" | "hx_yus" | "hx_yuf" | "hx_ygs" | "hx_ygf";
export const keyOf = <Module extends OpenBillModule>(module: Module) => `${module}BillCfgRet` as const;

/** The chooser starts with the rows that the form holds. What a stored bill has settled can be shared out anew. */
export function toOpenBills(
  module: OpenBillModule,
  partner: keyof typeof partnerTitles,
  { formData }: Pick<BillOnScreen, "formData">,
  rows: readonly OpenBill[],
): boolean {
  const { [partner]: party, id: bill } = formData;
  if (!party) {
    _err(`请先选择${partnerTitles[partner]}`);
    return false;
  }
  if (!handOver(keyOf(module), pickOf(rows))) return false;
  return jump("nt", "/pagesFinance/financeLog/billCfg", { [partner]: party, module, ...(bill && { bill }) });
}

export function takeOpenBills(module: OpenBillModule, rows: OpenBill[]): OpenBill[] {
  const pick = takeBack(keyOf(module));
  return pick ? mergePick(rows, pick) : rows;
}

/** Another partner has other bills. */
export const cfmDropBills = async (what: string, hasBills: boolean) =>
  !hasBills || _cfm(`切换${what}将清空选择的核销单据，确定切换吗？`);
