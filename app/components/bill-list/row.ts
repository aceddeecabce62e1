import type { ListedBill, State } from "@contract/replies/listedBills";

export const isApproved = (row: ListedBill) => row.type?.nod === 1;

export const partnerName = ({ customerinfo, supplierinfo }: ListedBill) => (customerinfo ?? supplierinfo)?.name;

export function headingOf(row: ListedBill) {
  if (row.incomeandpaytypeinfo) {
    return [row.orginfo?.name, row.incomeandpaytypeinfo.name].filter(Boolean).join("|");
  }
  const partner = partnerName(row) ?? row.number;
  return row.cate ? `${partner}【${row.cate.name}】` : partner;
}

/** The one state that a row shows. */
export function tagOf(row: ListedBill) {
  const { name, class: kind }: Partial<State> = row.status ?? row.billtype ?? row.type ?? {};
  return name ? { name, kind: kind ?? (isApproved(row) ? "success" : "warning") } : undefined;
}
