import type { RecordModule } from "../../contract/replies/records";
import type { Call, Fields } from "../calls/call";
import type { User } from "../calls/users";
import type { Db, Row } from "../db/database";
import type { StoredKind } from "./kind";
import { saveRecord } from "./verbs";

/** Makes the records that a company begins with, through the same door as a user's own, and gives their ids. */
export const recordMaker =
  (db: Db, owner: User) =>
  <Of extends RecordModule>(kind: StoredKind<Of>, fields: Fields, more?: Row) => {
    const call: Call = { module: kind.table, verb: "save", fields, user: owner, db, address: "" };
    return String(saveRecord(call, kind, more).id);
  };
