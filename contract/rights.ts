const actions = ["form", "add", "edit", "del", "auditing"] as const;
const billPrefixes = [
  "sale",
  "resale",
  "purchase",
  "repurchase",
  "sor",
  "bor",
  "otsale",
  "otpurchase",
  "allocation",
  "packdis",
  "gather",
  "payment",
  "otgather",
  "otpayment",
  "writeoff",
] as const;

const recordPrefixes = ["customer", "basics", "auxiliary"] as const;

/** Begins the codes of the rights to a kind of bill. */
export type BillPrefix = (typeof billPrefixes)[number];
export type RecordPrefix = (typeof recordPrefixes)[number];

/** Holding one of these hides prices; every other code grants something. */
export const hidingCodes = ["purchase_price", "sale_price"] as const;

const single = [
  "store_edit",
  "store_auditing",
  "senior_form",
  "senior_add",
  "room_add",
  "data_form",
  "eft_form",
  "index_sale_form",
  "index_cash_form",
  "index_assets_form",
  ...hidingCodes,
  "price_edit",
] as const;

const withActions = <Prefix extends string, Action extends string>(
  prefixes: readonly Prefix[],
  of: readonly Action[],
) => prefixes.flatMap((prefix) => of.map((action) => `${prefix}_${action}` as const));

/** Everything that a user can be given. */
export const rightCodes = [
  ...withActions(billPrefixes, actions),
  ...withActions(recordPrefixes, ["form", "add", "edit", "del"]),
  ...single,
];
export type RightCode = (typeof rightCodes)[number];

/** What an action asks for: "a / b" is one of them, "a + b" both, "sale_" any that begins so. */
export type Rights =
  | RightCode
  | `${RightCode} / ${RightCode}`
  | `${RightCode} + ${RightCode}`
  | `${BillPrefix | RecordPrefix}_`;

/** The codes that are named there. */
export const codesIn = (wanted: Rights) =>
  wanted.endsWith("_") ? rightCodes.filter((code) => code.startsWith(wanted)) : (wanted.split(/ [/+] /) as RightCode[]);

export const isAllowed = (wanted: Rights, holds: (code: RightCode) => boolean) =>
  wanted.includes(" + ") ? codesIn(wanted).every(holds) : codesIn(wanted).some(holds);
