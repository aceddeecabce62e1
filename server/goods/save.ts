import type { Answer, Call, Fields } from "../calls/call";
import { idOf, textOf } from "../calls/fields";
import { priceNames } from "../../contract/prices";
import { isOn } from "../../contract/sysCfg";
import { readSettings } from "../company";
import { toUnits, fromUnits } from "../db/amount";
import type { Db, Row } from "../db/database";
import { basicsRights } from "../records/dictionary";
import { readAll, reference, remark, textFields, type StoredKind } from "../records/kind";
import { rememberRecord } from "../records/search";
import { linked, saveRecord } from "../records/verbs";
import { Refusal } from "../refusal";
import { forgetUntraded, offeredItems, refuseLostStock } from "./offered";
import { saveOpening } from "./opening";
import { readParts, writeParts } from "./parts";

const amount = (fields: Fields, name: string) => fromUnits(toUnits(fields[name] ?? "")) ?? "0";
const days = (fields: Fields, name: string) => {
  const text = fields[name] || "0";
  if (!/^\d{1,5}$/.test(text)) throw new Refusal("保质期格式不正确");
  return Number(text);
};

export const goodsKind: StoredKind<"goods"> = {
  table: "goods",
  title: "商品",
  rights: basicsRights,
  fields: {
    ...textFields("name", "number", "spec", "code", "location"),
    data: remark,
    class: reference,
    brand: reference,
    unit: reference,
    ...readAll(priceNames, amount),
    stocktip: amount,
    integral: amount,
    quality_day: days,
    quality_tips_day: days,
    quality_type: ({ quality_type = "" }) => (["month", "year"].includes(quality_type) ? quality_type : "day"),
    productstate: ({ productstate }) => Number(productstate === "1"),
    // Loaded pictures come back by the address of their small version.
    imgs: (fields) =>
      textOf(fields, "imgs", { most: 4000, label: "图片" }).replaceAll(/(\/files\/[\w-]+)\.s(?=\.)/g, "$1"),
  },
  search: ["number", "spec", "data"],
  searchMore: "SELECT goods AS id, code AS text FROM barcode",
  stopped: "productstate",
};

/** What the company does not want twice, by what it is: barcodes, and names with their specification. */
function doublesOf(db: Db, id: number | null): Map<string, string> {
  const { open_goods_code_dup, open_goods_name_dup } = readSettings(db);
  const codes = isOn(open_goods_code_dup)
    ? []
    : db.all<{ code: string }>(
        `SELECT code FROM barcode WHERE code IN (SELECT code FROM barcode WHERE goods = ?)
         GROUP BY code HAVING count(*) > 1`,
        id,
      );
  const names = isOn(open_goods_name_dup)
    ? []
    : db.all<{ name: string; spec: string }>(
        `SELECT goods.name, goods.spec FROM goods JOIN goods other ON other.name = goods.name AND other.spec = goods.spec
         WHERE goods.id = ? AND other.id <> goods.id LIMIT 1`,
        id,
      );
  return new Map([
    ...codes.map(({ code }) => [`code ${code}`, `条形码【${code}】已被使用`] as const),
    ...names.map(({ name, spec }) => [`name ${name} ${spec}`, "相同名称和规格的商品已存在"] as const),
  ]);
}

const captions: Record<string, string> = { buy: "进货价", sell: "批发价", retail: "零售价" };
/** A slip of the finger would sell below nothing; what was stored so before can still be saved again. */
const belowZero = (db: Db, id: number | null) =>
  db
    .all<Record<string, string>>(
      `SELECT '' AS item, ${priceNames.join()} FROM goods WHERE id = ?
       UNION ALL SELECT item, ${priceNames.join()} FROM goods_price WHERE goods = ?`,
      id,
      id,
    )
    .flatMap((row) =>
      priceNames.flatMap((name) => (row[name]!.startsWith("-") ? [`${row.item} ${name} ${row[name]}`] : [])),
    );

/** Makes or changes a goods with everything that belongs to it. What the call does not carry stays. */
export function saveGoods(call: Call, more: Row = {}): { id: number; answer: Answer } {
  const { db, fields } = call;
  const parts = !idOf(fields) || fields.attr !== undefined ? readParts(fields) : undefined;
  const isBare = !idOf(fields) && !fields.stocktip;
  const before = new Set(belowZero(db, idOf(fields)));
  // From a time when the company allowed them: the goods can still be changed otherwise.
  const doublesBefore = doublesOf(db, idOf(fields));
  const { id, answer } = saveRecord(call, goodsKind, {
    ...(isBare && { stocktip: readSettings(db).room_threshold }),
    ...more,
    ...(parts && {
      open_multi_unit: Number(fields.open_multi_unit === "1"),
      def_price: Number(parts.defPrice),
      def_code: Number(parts.defCode),
      // The items have codes of their own, and the goods' one cannot be seen any more.
      ...(parts.defCode && { code: "" }),
    }),
  });
  const offeredBefore = offeredItems(db, id);
  if (parts) linked(() => writeParts(db, id, parts), "所选属性或单位已不存在，请重新选择");
  const wrong = belowZero(db, id)
    .find((price) => !before.has(price))
    ?.split(" ")[1];
  if (wrong) throw new Refusal(`${captions[wrong] ?? "等级价"}格式有误`);
  for (const [double, refusal] of doublesOf(db, id)) if (!doublesBefore.has(double)) throw new Refusal(refusal);
  const offered = new Set(offeredItems(db, id));
  const takenOff = offeredBefore.filter((item) => !offered.has(item));
  if (fields.start_stock !== undefined) saveOpening(call, id, takenOff);
  refuseLostStock(db, id, takenOff);
  if (parts) forgetUntraded(db, id);
  rememberRecord(db, goodsKind, id);
  return { id, answer };
}
