/*
 * Reads the lines of a bill together with the names, codes and shelf life of their goods, and
 * turns each into the texts of a printed row. `linesFor` supplies the rows in the order of their
 * places; `lineWriter` reads the settings once and returns a function to map over them. Taxed
 * figures go before untaxed ones wherever a line has them.
 */
import { exact, round } from "../../contract/decimal";
import { placesOf } from "../../contract/sysCfg";
import { plusTax } from "../../contract/tax";
import type { LineRow } from "../bills/bill";
import { writers } from "../calls/texts";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { expiryOf, type ShelfLife } from "../goods/shelfLife";

/**
 * `item` and `unitName` are empty text, not null, where a line has no matching item or unit.
 */
export interface PrintedLine extends LineRow, ShelfLife {
  name: string;
  number: string;
  spec: string;
  item: string;
  code: string;
  unitName: string;
}

/** A line's own barcode is that of its unit and item; without one it is the goods'. */
export const linesFor = (db: Db, bill: number) =>
  db.all<PrintedLine>(
    `SELECT line.*, goods.name, goods.number, goods.spec, quality_day, quality_tips_day, quality_type,
       ifnull(goods_item.name, '') AS item, ifnull(unit.name, '') AS unitName,
       ifnull((SELECT code FROM goods_price WHERE goods = line.goods AND item = line.attr AND code <> '' AND slot = ifnull(
         (SELECT slot FROM goods_unit WHERE goods = line.goods AND unit = line.unit), 0)), goods.code) AS code
     FROM bill_line line JOIN goods ON goods.id = line.goods LEFT JOIN unit ON unit.id = line.unit
     LEFT JOIN goods_item ON goods_item.goods = line.goods AND goods_item.item = line.attr
     WHERE bill = ? ORDER BY line.place`,
    bill,
  );

const lifeUnits = { day: "天", month: "个月", year: "年" };
export const plainFigure = (value: string) => exact(value).toFixed();

/** Where prices are agreed without tax, the line keeps the one with tax as it is after the discount. */
function priceBefore(line: LineRow, places: number): string {
  const { price, discountprice, tax_price, tax_discountprice, tax_rate } = line;
  if (tax_price === null) return price;
  // Equal taxed prices beside differing untaxed ones show that the taxed price already holds the
  // discount. With 100 before and 90 after it at 13% tax, both taxed prices are 101.7, so the
  // price before is reckoned anew as 113. Without a discount the equal prices are right and stay.
  const isAfterDiscount = tax_price === tax_discountprice && price !== discountprice;
  return isAfterDiscount ? String(round(plusTax(price, tax_rate), places)) : tax_price;
}

/** One goods as its row on the paper; `show` hides what tells its price. */
export function lineWriter(db: Db, show: (text: string) => string) {
  const write = writers(db);
  const places = placesOf(readSettings(db).price_decimal_digits);
  const money = (amount: string) => show(write.money(amount));
  // `index` starts at 0, the printed number at 1. An item "red|L" with the spec "5kg" prints as
  // "/red/L/5kg", and empty parts leave no slash behind. A `discount` of 90 prints as 0.9.
  return (line: PrintedLine, index: number) => ({
    sortNum: String(index + 1),
    code: line.code,
    gnumber: line.number,
    title: line.name,
    spec: [...line.item.split("|"), line.spec].map((part) => part && `/${part}`).join(""),
    nums: plainFigure(line.nums),
    unit: line.unitName,
    price: money(priceBefore(line, places)),
    discount: show(exact(line.discount).div(100).toFixed()),
    discountPrice: money(line.tax_discountprice ?? line.discountprice),
    total: money(line.tax_total ?? line.total),
    batch: line.batch,
    product_time: line.product_time,
    serial: line.serial,
    quality_day: line.product_time && line.quality_day ? line.quality_day + lifeUnits[line.quality_type] : "",
    expire_time: expiryOf(line.product_time, line).expire_time,
  });
}
