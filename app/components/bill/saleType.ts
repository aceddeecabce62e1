export type SaleType = "xs" | "ls";
export const saleTypes: Record<SaleType, string> = { xs: "批发", ls: "零售" };
