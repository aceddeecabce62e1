type Value = string | number;

interface State {
  nod?: Value;
  name?: string;
  class?: "error" | "warning" | "success" | "info";
}

/** A bill as the lists of all kinds get it; each kind fills what it has. */
export interface BillRow {
  id: Value;
  number: string;
  time?: string;
  shorttitle?: string;
  /** Remark. */
  data?: string;
  customerinfo?: { name: string } | null;
  supplierinfo?: { name: string } | null;
  /** With whom, and for what, money came in or went out beside trade. */
  orginfo?: { name: string } | null;
  incomeandpaytypeinfo?: { name: string } | null;
  /** What a write-off settles with what. */
  cate?: State | null;
  /** Whether it is approved. */
  type?: State | null;
  /** How far it is paid. */
  billtype?: State | null;
  /** How far an order is delivered; `state` is its code. */
  status?: State | null;
  state?: Value;
  /** What of an order is still to come. */
  nums_not?: Value;
  /** 1 once a bill was made from an order. */
  isSale?: Value;
  discount?: Value;
  actual?: Value;
  total?: Value;
}

export const isApproved = (row: BillRow) => Number(row.type?.nod) === 1;

export const partnerOf = ({ customerinfo, supplierinfo }: BillRow) => (customerinfo ?? supplierinfo)?.name;

export function headingOf(row: BillRow) {
  if (row.incomeandpaytypeinfo) {
    return [row.orginfo?.name, row.incomeandpaytypeinfo.name].filter(Boolean).join("|");
  }
  const partner = partnerOf(row) ?? row.number;
  return row.cate ? `${partner}【${row.cate.name}】` : partner;
}

/** The one state that a row shows. */
export function tagOf(row: BillRow) {
  const { name, class: kind } = row.status ?? row.billtype ?? row.type ?? {};
  return name ? { name, kind: kind ?? (isApproved(row) ? "success" : "warning") } : undefined;
}
