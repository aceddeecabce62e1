/** How replies about customers who owe, and about suppliers who are owed, call alike things. */
export const debtFields = {
  customer: {
    partners: "totalCustomer",
    totalBack: "backArrears",
    back: "back_arrears",
    paid: "totalBack",
    settled: "sk",
    left: "ysqk",
  },
  supplier: {
    partners: "totalSupplier",
    totalBack: "payArrears",
    back: "pay_arrears",
    paid: "totalPay",
    settled: "fk",
    left: "yfqk",
  },
} as const;

type Sides = (typeof debtFields)[keyof typeof debtFields];
/** All names of one thing. */
export type DebtField<Thing extends keyof Sides> = Sides[Thing];

/** A figure under the name of its side; the reply has one of these names. */
export const under = <Name extends string, Value>(name: Name, value: Value) =>
  ({ [name]: value }) as Partial<Record<Name, Value>>;
