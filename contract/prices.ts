/** The names of a goods' prices: purchase, wholesale, retail, and those of ten grades of customers. */
export const priceNames = [
  "buy",
  "sell",
  "retail",
  "p1",
  "p2",
  "p3",
  "p4",
  "p5",
  "p6",
  "p7",
  "p8",
  "p9",
  "p10",
] as const;
export type PriceName = (typeof priceNames)[number];
