/*
 * Builds the whole demo company: settings, three user accounts, base records, goods and bills. The
 * order matters, as goods refer to the records and bills refer to both. Everything written to the
 * database happens inside one transaction callback, after the passwords have been hashed.
 */
import type { RightCode } from "../../contract/rights";
import { firstCodes, setCodes } from "../calls/rights";
import { now } from "../calls/fields";
import { hashPassword } from "../calls/passwords";
import { saveCompany, saveSettings } from "../company";
import type { Db } from "../db/database";
import { user } from "../modules/user";
import { rememberRecord } from "../records/search";
import { makeDemoBills } from "./bills";
import { makeDemoGoods } from "./goods";
import { makeDemoRecords } from "./records";

/**
 * The owner must stay first, because `makeDemoCompany` takes id 1 for the owner and the bills use
 * the first two users.
 */
const users: { user: string; name: string; type: number; codes: readonly RightCode[] }[] = [
  { user: "demo", name: "陈老板", type: 1, codes: [] },
  { user: "clerk", name: "小林", type: 0, codes: firstCodes("seller") },
  {
    user: "keeper",
    name: "老周",
    type: 0,
    codes: ["basics_form", "room_add", "otpurchase_form", "otsale_form", "purchase_price", "sale_price"],
  },
];

export async function makeDemoCompany(db: Db, password: string) {
  // Hashing is asynchronous and the transaction callback is not, so it is done beforehand. All
  // three users get the same password.
  const hashes = await Promise.all(users.map(() => hashPassword(password)));
  db.transaction(() => {
    saveSettings(db, { auto_auditing: "1" });
    saveCompany(db, { made: now() });
    users.forEach(({ codes, ...account }, index) => {
      // `Promise.all` keeps the order, so `index` pairs each user with a hash.
      const id = db.insert("user", { ...account, password: hashes[index] ?? "" });
      setCodes(db, id, codes);
      rememberRecord(db, user, id);
    });
    // Written by hand to match the first inserted user, which relies on an empty user table.
    // `merchant` is null since none exists yet.
    const owner = { id: 1, name: "陈老板", merchant: null, isOwner: true, codes: new Set<RightCode>() };
    makeDemoRecords(db, owner);
    makeDemoGoods(db, owner);
    makeDemoBills(db, owner);
    db.run("DELETE FROM log"); // nobody has done anything yet
  });
}
