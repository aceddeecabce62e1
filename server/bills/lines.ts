import { exact, isGiven } from "../../contract/decimal";
import { EMPTY_BATCH, type TabRow } from "../../contract/bills";
import { isOn, placesOf } from "../../contract/sysCfg";
import { goodsTitle } from "../books/change";
import { serialsOf } from "../books/serials";
import { textOf } from "../calls/fields";
import { readSettings, sysCfg, type Settings } from "../company";
import { fromUnits, toUnits } from "../db/amount";
import type { Db } from "../db/database";
import { toBase } from "../goods/units";
import { Refusal } from "../refusal";
import type { LineRow } from "./bill";
import { asSeen } from "./figures";
import type { GoodsBillFacts } from "./kinds";

type NewLine = Omit<LineRow, "id" | "bill" | "done" | "party">;

/** What a loaded line tells anew, or what only its screen needed. */
const notKept = new Set([
  "goods",
  "attr",
  "attrId",
  "attrStr",
  "name",
  "subName",
  "img",
  "imgBig",
  "number",
  "spec",
  "location",
  "brandName",
  "unit",
  "unitName",
  "unitinfo",
  "open_multi_unit",
  "multi_unit_info",
  "quality_day",
  "is_package",
  "warehouse",
  "warehouseDis",
  "towarehouse",
  "batch",
  "empty_batch",
  "product_time_str",
  "serial",
  "nums",
  "nums1",
  "price",
  "discount",
  "discountprice",
  "total",
  "tax_price",
  "tax_rate",
  "tax",
  "tax_total",
  "tax_discountprice",
  "zp",
  "data",
  "uuid",
  "uuidOld",
  "sort",
  "classId",
  "infoId",
  "packageShow",
  "product_time",
  "product_time_show",
  "origin",
  "originTotal",
]);

/** Sizes, the auxiliary quantity and the company's own fields go along by name. */
const keptOf = (row: TabRow) =>
  Object.fromEntries(
    Object.entries(row).filter(([name, value]) => !notKept.has(name) && ["string", "number"].includes(typeof value)),
  );

const amount = (value: unknown) =>
  fromUnits(toUnits(typeof value === "string" || typeof value === "number" ? value : 0)) ?? "0";
const optional = (value: unknown) => (isGiven(value) ? amount(value) : null);
const idOf = (value: unknown) => (/^[1-9]\d{0,14}$/.test(String(value)) ? Number(value) : null);
const text = (value: unknown, label: string, most = 200) =>
  typeof value === "string" ? textOf({ value: value.trim() }, "value", { most, label }) : "";

/** undefined where the base unit cannot count it: a part of it would never leave the stock. */
function baseOf(db: Db, goods: number, unit: number | null, nums: string) {
  const base = toBase(db, goods, unit, nums);
  const counted = fromUnits(toUnits(base)) ?? "0";
  return exact(base).eq(exact(counted)) ? counted : undefined;
}

interface Found {
  name: string;
  unit: number | null;
  items: number;
  /** The item that was named, when the goods has it. */
  item: string | null;
  only: string | null;
}

/**
 * A goods with a single item is chosen without naming it; its key may then stand in `attrId`. One that has got items
 * since is still meant without them where `isPlain` says so.
 */
export function findLineGoods(db: Db, rowIndex: number, row: TabRow, isPlain: (goods: number) => boolean) {
  const given = [row.attr, row.attrId]
    .map((value) => String(value ?? ""))
    .find((key) => !["", "-1", "0"].includes(key));
  const goods = idOf(row.goods);
  const found = db.get<Found>(
    `SELECT goods.name, unit, count(item) AS items, min(item) AS only,
       (SELECT item FROM goods_item WHERE goods = goods.id AND item = ?) AS item
     FROM goods LEFT JOIN offered_item ON goods = goods.id WHERE goods.id = ?
     GROUP BY goods.id`,
    given ?? "",
    goods,
  );
  if (!goods || !found) throw new Refusal(`第${rowIndex + 1}行商品不存在`);
  const { name, unit, items, item, only } = found;
  if (!given && items && isPlain(goods)) return { goods, name, unit, attr: "" };
  // Taken off while it lay in somebody's cart: sold as the plain goods, the books would be wrong.
  if (given && !item) throw new Refusal(`[ ${name} ]没有此属性，请重新选择`);
  if (!item && items > 1) throw new Refusal(`[ ${name} ]请选择属性`);
  return { goods, name, unit, attr: item ?? only ?? "" };
}

/** The line that a row was loaded from, while it tells the same goods. A copy of that row comes second, and has none. */
function takeStored(saved: Map<number, LineRow>, { infoId, goods, attr, attrId }: TabRow): LineRow | undefined {
  const line = saved.get(idOf(infoId) ?? 0);
  if (!line || line.goods !== idOf(goods)) return undefined;
  if (![attr, attrId].some((key) => String(key) === (line.attr || "-1"))) return undefined;
  saved.delete(line.id);
  return line;
}

const hasSameQuantity = (line: LineRow, { unit, nums }: TabRow) =>
  line.unit === idOf(unit) && line.nums === amount(nums);

/** Which pieces of its goods a line means. */
type Pieces = Pick<LineRow, "batch" | "empty_batch" | "product_time" | "serial">;
const anyPieces: Pieces = { batch: "", empty_batch: 0, product_time: "", serial: "" };

/** What is switched off is neither read nor lost. */
function readPieces(settings: Settings, row: TabRow, kept: Pieces): Pieces {
  const { batch, empty_batch, product_time, serial } = kept;
  const pieces = { batch, empty_batch, product_time, serial };
  if (settings.enable_batch === "1") {
    const isEmptyBatch = row.batch === EMPTY_BATCH || Number(row.empty_batch) === 1;
    pieces.batch = isEmptyBatch ? "" : text(row.batch, "批次");
    pieces.empty_batch = isEmptyBatch ? 1 : 0;
  }
  if (settings.enable_quality === "1") pieces.product_time = text(row.product_time_str, "生产日期");
  if (settings.enable_serial === "1") pieces.serial = text(row.serial, "串码", 200_000);
  return pieces;
}

interface Reading {
  /** The bill's lines before this save. */
  saved?: LineRow[];
  /** Those of the bill that this one delivers or takes back. */
  source?: LineRow[];
  made?: 0 | 1;
}

/** Reads the rows of `tab` or `tab1` into what the server keeps of them. */
export function readLines(
  db: Db,
  facts: GoodsBillFacts,
  rows: TabRow[],
  { saved = [], source = [], made = 0 }: Reading = {},
): NewLine[] {
  const settings = readSettings(db);
  const places = placesOf(settings.price_decimal_digits);
  const arrives = made === 1 || facts.goods === "in";
  const unclaimed = new Map(saved.map((line) => [line.id, line]));
  const mayBeNegative = facts.takesBack && isOn(sysCfg(db).isCanNumsF);
  const isPlain = (goods: number) => [...saved, ...source].some((line) => line.goods === goods && !line.attr);
  return rows.map((row, at) => {
    // A goods whose units or items were changed since changes no bill.
    const stored = takeStored(unclaimed, row);
    const same = stored && hasSameQuantity(stored, row) ? stored : undefined;
    const found = same ?? findLineGoods(db, at, row, isPlain);
    const label = () => `[ ${goodsTitle(db, found.goods, found.attr)} ]`;
    const warehouse = idOf(row.warehouse);
    if (!warehouse) throw new Refusal(`${label()}未设置仓库，请检查`);
    const nums = amount(row.nums);
    if (!mayBeNegative && !same && (nums === "0" || nums.startsWith("-"))) {
      throw new Refusal(`${label()} 数量异常，请检查`);
    }
    const unit = idOf(row.unit) ?? found.unit;
    const base = same?.base ?? (unit === found.unit ? nums : baseOf(db, found.goods, unit, nums));
    if (!base) throw new Refusal(`${label()} 数量异常，请检查`);
    // What leaves another warehouse is not what lay in this one.
    const mayKeepPieces = stored && (arrives || stored.warehouse === warehouse);
    const kept = mayKeepPieces ? { ...stored, serial: same?.serial ?? "" } : anyPieces;
    const pieces = readPieces(settings, row, kept);
    const count = serialsOf(pieces.serial).length;
    if (count && !exact(base).eq(count) && pieces.serial !== kept.serial) {
      throw new Refusal(`${label()}串码数量与商品数量不一致`);
    }
    const line: NewLine = {
      place: at,
      made,
      goods: found.goods,
      attr: found.attr,
      unit,
      warehouse,
      ...pieces,
      taken: same?.warehouse === warehouse && same.batch === pieces.batch ? same.taken : "[]",
      nums,
      base,
      nums1: amount(row.nums1),
      price: amount(row.price),
      discount: facts.hasFraction
        ? exact(optional(row.discount) ?? 1)
            .times(100)
            .toFixed()
        : (optional(row.discount) ?? "100"),
      discountprice: amount(optional(row.discountprice) ?? row.price),
      total: amount(row.total),
      tax_price: optional(row.tax_price),
      tax_rate: optional(row.tax_rate),
      tax: optional(row.tax),
      tax_total: optional(row.tax_total),
      tax_discountprice: optional(row.tax_discountprice),
      zp: Number(row.zp) === 1 ? 1 : 0,
      data: text(row.data, "备注", 600),
      posted: JSON.stringify(keptOf(row)),
    };
    return asSeen(line, places);
  });
}

/** "茶、杯等4种商品" */
export function shortTitle(db: Db, lines: Pick<NewLine, "goods">[]): string {
  const goods = [...new Set(lines.map((line) => line.goods))];
  const names = goods
    .slice(0, 2)
    .map((id) => db.get<{ name: string }>("SELECT name FROM goods WHERE id = ?", id)?.name);
  return names.join("、") + (goods.length > 2 ? `等${goods.length}种商品` : "");
}
