import type { CompanyCfg } from "../contract/sysCfg";
import type { Call } from "./calls/call";
import { readCompany, readSettings } from "./company";
import type { Db } from "./db/database";

type Reader = Pick<Call, "db" | "user">;
/** What a company is called, and where it is. */
type Words = CompanyCfg["merchantInfo"];

/** Each word as the first says it, or else the second. */
const either = (first: Words, second: Words): Words => ({
  name: first.name || second.name,
  tel: first.tel || second.tel,
  add: first.add || second.add,
});

function wordsOfSettings(db: Db): Words {
  const { company_name, company_tel, company_add } = readSettings(db);
  return { name: company_name, tel: company_tel, add: company_add };
}

/** As the reader's shop says it, then the settings. Who belongs to no shop speaks for the company, before its first shop. */
export function companyWords({ db, user }: Reader): Words {
  const settings = wordsOfSettings(db);
  const shop = db.get<Words>(`SELECT name, tel, "add" FROM merchant WHERE id = ?`, user.merchant);
  if (shop) return either(shop, settings);
  const firstShop = db.get<Words>(`SELECT name, tel, "add" FROM merchant ORDER BY id LIMIT 1`);
  return firstShop ? either(settings, firstShop) : settings;
}

/** Receipts may have words of their own. */
export function receiptHead(reader: Reader): Words {
  const { merchant_name, merchant_tel, merchant_add } = readCompany(reader.db);
  return either({ name: merchant_name, tel: merchant_tel, add: merchant_add }, companyWords(reader));
}

/** What print templates say is typed in the settings. */
export const templateHead = (reader: Reader): Words => either(wordsOfSettings(reader.db), companyWords(reader));

/** Pictures may have a letterhead of their own for each shop; what it leaves open is null. */
export function pictureHead(reader: Reader): { name: string; add: string; data: string } {
  const own = reader.db.get<{ name: string | null; add: string | null; data: string }>(
    `SELECT name, "add", data FROM letterhead WHERE merchant = ?`,
    reader.user.merchant ?? 0,
  );
  const { name, add } = companyWords(reader);
  return { name: own?.name ?? name, add: own?.add ?? add, data: own?.data ?? "" };
}
