/*
 * Enters the demo goods with their variants, extra units, price levels, barcodes, pictures,
 * opening stock and package parts. It first adds the settings, units, classes and attributes that
 * this list needs beyond the basic records. Then each entry of `demoGoods` is turned into form
 * fields for `saveGoods`, and the returned id links its stock and parts. Records are found by
 * name, so warehouses, brands and the basic classes must already exist.
 */
import { cut, mul } from "../../contract/decimal";
import type { RecordModule } from "../../contract/replies/records";
import type { Call, Fields } from "../calls/call";
import type { User } from "../calls/users";
import { saveSettings } from "../company";
import { enterOpeningStock, type OpeningEntry } from "../books/stock";
import type { Db } from "../db/database";
import { saveLineSettings } from "../goods/lineSettings";
import { saveGoods } from "../goods/save";
import { priceLevels } from "../grades";
import { attr } from "../modules/attr";
import { attribute } from "../modules/attribute";
import { brand } from "../modules/brand";
import { goodsClass } from "../modules/goods_class";
import { unit } from "../modules/unit";
import type { StoredKind } from "../records/kind";
import { saveRecord } from "../records/verbs";
import { demoGoods, type Special } from "./goodsList";
import { days, openingTime } from "./days";
import { pictureFor } from "./pictures";

/**
 * Sizes 35 to 44 and ten colours, made as attributes that the goods list can name in its `items`.
 */
const shoes = {
  鞋码: Array.from({ length: 10 }, (_, index) => String(35 + index)),
  鞋面颜色: "雾霾蓝 奶油白 樱花粉 抹茶绿 柠檬黄 浅烟灰 焦糖棕 丁香紫 珊瑚橘 深夜黑".split(" "),
};

/** A barcode as on a shop's goods: thirteen digits, the last one checks the others. */
function ean13(number: number): string {
  // The prefix and eight padded digits make twelve, so `number` must stay below 100,000,000.
  const digits = `6958${String(number).padStart(8, "0")}`;
  // Counted from the left, digits weigh 1 and 3 in turn. For 1000 the digits are 695800001000 and
  // the sum is 6 + 27 + 5 + 24 + 1 = 63.
  const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 3 : 1), 0);
  // Fills the sum up to the next ten: 63 needs 7, giving 6958000010007. The outer remainder turns
  // 10 into 0 when the sum already ends in 0.
  return digits + ((10 - (sum % 10)) % 10);
}

type Opening = Omit<OpeningEntry, "warehouse">;

/** The stock of one place: older and younger batches, single numbers, or just so many pieces. */
function openings(nums: number, { batch, days: shelfLife, serial }: Special, start: string): Omit<Opening, "price">[] {
  // Serial numbers take precedence over shelf life. There is one for each piece: with `start` "X1"
  // and 3 pieces they are X1001, X1002 and X1003.
  if (serial) {
    const serials = Array.from({ length: nums }, (_, index) => `${start}${String(index + 1).padStart(3, "0")}`);
    return [{ nums, serials }];
  }
  if (!shelfLife) return [{ nums }];
  // The older part has used up 93% of its shelf life and the younger 20%. With 365 days they were
  // made 339 and 73 days ago.
  const made = [0.93, 0.2].map((part) => days(Math.round(shelfLife * part)).slice(0, 10));
  // A quarter, rounded down, is old and the rest is young, so the parts always add up: 10 pieces
  // split into 2 and 8.
  return made.map((product_time, index) => ({
    nums: index ? nums - Math.floor(nums / 4) : Math.floor(nums / 4),
    product_time,
    batch: batch ? product_time.replaceAll("-", "") : "",
  }));
}

/** Like the rest of the company, entered as a user would. */
export function makeDemoGoods(db: Db, user: User) {
  const callOf = (fields: Fields): Call => ({ module: "goods", verb: "save", fields, user, db, address: "" });
  const make = <Of extends RecordModule>(kind: StoredKind<Of>, fields: Fields) =>
    String(saveRecord(callOf(fields), kind).id);
  // An unknown name gives an empty string here, not an error.
  const idOf = (table: string, name: string) =>
    String(db.get<{ id: number }>(`SELECT id FROM ${table} WHERE name = ?`, name)?.id ?? "");

  // Switched on before the goods and their opening stock bring in batches, shelf lives and serial
  // numbers.
  saveSettings(db, { enable_batch: "1", enable_quality: "1", enable_serial: "1" });
  saveLineSettings(db, { nums_f: ["xs", "xsyd", "jh", "jhyd"] });
  // Gives DW011 and DW012, following the ten units that `makeDemoRecords` numbers.
  ["双", "台"].forEach((name, index) => make(unit, { name, number: `DW0${index + 11}` }));
  make(brand, { name: "星桥", number: "PP009" });
  // The parent comes first because its id is the `pid` of the two classes below it.
  const electric = make(goodsClass, { name: "小家电" });
  for (const name of ["充电数码", "生活电器"]) make(goodsClass, { name, pid: electric });
  for (const [name, values] of Object.entries(shoes)) {
    const pid = make(attribute, { name });
    for (const value of values) make(attr, { name: value, pid });
  }
  // The order matters: the position here picks the figure in each goods' `stock`, main warehouse
  // first.
  const warehouses = ["主仓库", "二号仓库"].map((name) => Number(idOf("warehouse", name)));

  /** Every combination of the values, as the goods editor builds them. */
  function itemsOf(attributes: Record<string, string>) {
    // Asks for the attribute as well, so a value name used under two attributes still finds the
    // right id.
    const valueId =
      "SELECT attr.id FROM attr JOIN attribute ON attribute.id = pid WHERE attr.name = ? AND attribute.name = ?";
    // Starts with one empty item, since multiplying an empty list would give nothing.
    let items = [{ nod: "", name: "" }];
    for (const [attributeName, names] of Object.entries(attributes)) {
      const values = names
        .split(" ")
        .map((name) => ({ name, id: db.get<{ id: number }>(valueId, name, attributeName)!.id }));
      // Each round multiplies the items by the values of one attribute. Ids 5 and 6, then 9 and
      // 10, give "5_9", "5_10", "6_9" and "6_10", with names joined by "|". `filter(Boolean)`
      // drops the empty start, so no separator leads.
      items = items.flatMap((item) =>
        values.map(({ id, name }) => ({
          nod: [item.nod, id].filter(Boolean).join("_"),
          name: [item.name, name].filter(Boolean).join("|"),
        })),
      );
    }
    return items;
  }

  demoGoods.forEach(([kind, maker, name, spec, unitName, prices, stock, special = {}], index) => {
    const [buy = "", sell = "", retail = ""] = prices.split(" ");
    const items = special.items ? itemsOf(special.items) : [];
    // Leaves each goods 1000 barcode numbers: its own at +0, extra units from +1 and variants from
    // +10. More than nine extra units would run into the variants.
    const number = (index + 1) * 1000;
    const units = Object.entries(special.units ?? {}).map(([other, nums]) => ({ id: idOf("unit", other), nums }));
    // Each level price is a percentage of the selling price: 90 percent of "12.5" is 11.25.
    const levelPrices = Object.fromEntries(
      priceLevels.map(({ level, percent }) => [level, String(cut(mul(sell, percent / 100), 2))]),
    );
    const { id } = saveGoods(
      callOf({
        name,
        spec,
        buy,
        sell,
        retail,
        number: `SP${String(index + 1).padStart(4, "0")}`,
        code: ean13(number),
        ...levelPrices,
        class: idOf("goods_class", kind),
        brand: idOf("brand", maker),
        unit: idOf("unit", unitName),
        imgs: pictureFor(name),
        location: `${"ABCDEF"[index % 6]}${Math.floor(index / 6) + 1}`,
        stocktip: String(special.least ?? Math.round(stock[0] / 10)),
        ...(special.days && { quality_day: String(special.days), quality_tips_day: "60" }),
        attr: JSON.stringify(items.map((item, place) => ({ ...item, code: ean13(number + 10 + place) }))),
        defCode: items.length > 1 ? "1" : "0",
        open_multi_unit: units.length ? "1" : "0",
        multi_unit_info: JSON.stringify(units),
        multi_price_info: JSON.stringify(
          units.map((other, slot) => {
            // Every price, levels included, is multiplied by the pieces in the larger unit: 2.5
            // each makes 30 for a unit of 12.
            const priced = Object.entries({ buy, sell, retail, ...levelPrices });
            const times = Object.fromEntries(priced.map(([price, value]) => [price, mul(value, other.nums)]));
            return { ...times, index: slot + 1, unit: other.id, code: ean13(number + slot + 1) };
          }),
        ),
      }),
      { is_package: special.parts ? 1 : 0 },
    );
    // Goods without variants still need one place, with an empty `attr`, or they would get no
    // stock rows.
    const places = items.length ? items.map(({ nod }) => nod) : [""];
    // The stock figure applies to each variant in a warehouse and is not shared out: 40 with four
    // variants makes 160 pieces there. The warehouse's position goes into the serial prefix, so
    // its numbers differ from the other warehouse's.
    const rows = warehouses.flatMap((warehouse, place) =>
      places.flatMap((item) =>
        openings(stock[place] ?? 0, special, `${special.serial}${place + 1}`).map((row) => ({
          ...row,
          warehouse,
          attr: item,
          price: buy,
        })),
      ),
    );
    // Dated before the first demo sale, so that the stock is there when selling starts.
    enterOpeningStock(db, id, rows, openingTime());
    for (const [part, nums] of Object.entries(special.parts ?? {})) {
      // `idOf` finds only goods already saved, so parts must stand before their package in
      // `demoGoods`.
      db.insert("goods_package", { package: id, part: Number(idOf("goods", part)), nums });
    }
  });
}
