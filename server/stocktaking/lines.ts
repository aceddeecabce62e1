import { counted, type StocktakeLine } from "../../contract/stocktake";
import { exact } from "../../contract/decimal";
import { isOn } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { demandGrant } from "../calls/grants";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { bySize, picturesOf, quantityOf, trackingOf } from "../goods/rows";
import { findGoods, itemName, type StoredGoods } from "../goods/store";
import { named } from "../records/names";
import { markNow, seenAt, serialsSeenAt, type Spot } from "./reading";

const midOf = (goods: number, attr: string) => (attr ? `${goods}_${attr}` : String(goods));

/** Who may count there: the book quantity of a warehouse that he may not see would be told as nothing. */
export function demandWarehouse({ db, user }: Pick<Call, "db" | "user">, warehouse: number) {
  demandGrant(db, user, "warehouse", warehouse);
  demandGrant(db, user, "db_warehouse", warehouse);
}

/** Each unit takes as many as fit; a fraction stays with the base unit. */
function unitsOf({ goods, units }: StoredGoods, book: string): StocktakeLine["multi_unit_info"] {
  if (!goods.open_multi_unit || units.length < 2) return [];
  const base = units[0]!;
  let rest = exact(book);
  return bySize(units)
    .toReversed()
    .map(({ id, name, slot, ratio }) => {
      const digit = slot ? rest.div(ratio).round(0, 0) : rest;
      rest = rest.minus(digit.times(ratio));
      const nums = digit.toNumber();
      const caption = slot ? `${name}(1${name} = ${ratio}${base.name})` : name;
      return {
        id,
        name: caption,
        nameOr: name,
        nums: Number(ratio),
        sjNums: nums,
        sjNumsOr: nums,
        isBase: slot ? 0 : 1,
      };
    });
}

/** The red ones may have numbers where the blue ones never had any. */
const hasSerials = (db: Db, { goods, attr }: Spot) =>
  !!db.get("SELECT 1 FROM book_serial WHERE goods = ? AND attr = ? LIMIT 1", goods, attr);

/** Makes the lines of a count, with what the books say at this moment. */
export function lineMaker({ db }: Pick<Call, "db">) {
  const settings = readSettings(db);
  const mark = markNow(db);
  return (spot: Spot): StocktakeLine => {
    const { goods: id, attr, warehouse } = spot;
    const stored = findGoods(db, id);
    const { goods, units } = stored;
    const { stock, stock1 } = db.get<{ stock: string; stock1: string }>(
      `SELECT decimal(ifnull(sum(amount), 0)) AS stock, decimal(ifnull(sum(nums1), 0)) AS stock1 FROM stock
       WHERE goods = ? AND attr = ? AND warehouse = ?`,
      id,
      attr,
      warehouse,
    )!;
    const { isBatchHas, isSnHas } = trackingOf(db, settings, id);
    const isSerial = isSnHas && hasSerials(db, spot) ? 1 : 0;
    const book = Number(stock);
    const base = units[0];
    const line: StocktakeLine = {
      mid: midOf(id, attr),
      id,
      a_nod: attr,
      a_name: itemName(stored, attr),
      name: goods.name,
      number: goods.number || "暂无",
      spec: goods.spec,
      location: goods.location,
      ...picturesOf(goods.imgs),
      brandinfo: named(db, "brand", goods.brand),
      quality_day: goods.quality_day,
      unitinfo: base ? { id: base.id, name: base.name } : null,
      multi_unit_info: unitsOf(stored, stock),
      zmNums: book,
      zmNumsStr: "",
      sjNums: book,
      sjNumsOr: book,
      sjNumsStr: "",
      sjNums1: quantityOf(settings, stock1),
      sjNums1Or: quantityOf(settings, stock1),
      isEnableNums1: Number(isOn(settings.enable_nums1)),
      ykType: "wyk",
      ykStr: "",
      checked: "false",
      // Pieces with serial numbers are counted by them, whatever batch they lie in.
      isBatch: isSerial ? 0 : isBatchHas,
      isSerial,
      data: "",
      seen: isSerial ? serialsSeenAt(db, mark, spot) : seenAt(db, mark, spot),
    };
    const shown = counted(line);
    return { ...shown, zmNumsStr: shown.sjNumsStr };
  };
}
