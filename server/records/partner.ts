/**
 * Two read-only lists of field names, kept as literal types.
 */
export const partnerTexts = [
  "name",
  "number",
  "contacts",
  "tel",
  "add",
  "bank",
  "account",
  "tax",
  "other",
  "email",
] as const;

export const partnerSearch = ["number", "contacts", "tel", "data"] as const;
