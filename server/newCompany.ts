import type { RightCode } from "../contract/rights";
import { now } from "./calls/fields";
import { hashPassword } from "./calls/passwords";
import { saveCompany, saveSettings } from "./company";
import type { Db } from "./db/database";
import { makeGrades } from "./grades";
import { account } from "./modules/account";
import { customer } from "./modules/customer";
import { merchant } from "./modules/merchant";
import { unit } from "./modules/unit";
import { user } from "./modules/user";
import { warehouse } from "./modules/warehouse";
import { recordMaker } from "./records/maker";
import { rememberRecord } from "./records/search";

/** Lists show the newest first: the most usual one is made last. */
const units = ["米", "公斤", "斤", "双", "套", "条", "袋", "瓶", "包", "盒", "箱", "件", "个"];

/** A company of the owner's own: nothing but what he needs to sell his first goods. */
export async function makeNewCompany(db: Db, password: string) {
  const hash = await hashPassword(password);
  db.transaction(() => {
    saveSettings(db, { auto_auditing: "1" });
    saveCompany(db, { made: now() });
    const id = db.insert("user", { user: "boss", name: "老板", type: 1, password: hash });
    const make = recordMaker(db, { id, name: "老板", merchant: null, isOwner: true, codes: new Set<RightCode>() });
    const shop = make(merchant, { name: "我的门店" });
    db.update("user", id, { merchant: Number(shop) });
    rememberRecord(db, user, id);
    makeGrades(db);
    for (const name of units) make(unit, { name });
    make(warehouse, { name: "主仓库" }, { is_def: 1 });
    make(account, { name: "现金" }, { is_def: 1 });
    make(customer, { name: "散客" }, { is_def: 1 });
    db.run("DELETE FROM log"); // nobody has done anything yet
  });
}
