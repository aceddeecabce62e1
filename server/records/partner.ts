import type { Call } from "../calls/call";
import type { Row } from "../db/database";

export const partnerTexts = [
  ...["name", "number", "contacts", "tel", "add", "bank", "account", "tax", "other", "email"],
] as const;

export const partnerSearch = ["number", "contacts", "tel", "data"];

/** {id, name} of another record that this one names. */
export const named = ({ db }: Call, table: string, id: Row[string] | undefined) =>
  (id && db.get(`SELECT id, name FROM ${table} WHERE id = ?`, id)) || null;
