/*
 * Finds out what a scanned code stands for and answers with how to go on: add a line, open the
 * chooser, or take one piece by its serial number. `byCode` tries the barcodes of goods that are
 * not stopped, and turns to `findSerials` when none fits. A hit of either kind ends in `found`,
 * which joins goods, item, unit and the price to start with. Codes that stay unclear lead to the
 * chooser or to a refusal, not to a guess.
 */
import { chooseTypes, knowsSerials, lineTells } from "../../contract/codes";
import type { Replies } from "../../contract/replies";
import type { ScannedGoods } from "../../contract/replies/goods";
import type { Call } from "../calls/call";
import { idOf, textOf } from "../calls/fields";
import { granted } from "../calls/grants";
import { priceShower } from "../calls/hiddenPrices";
import { joined } from "../calls/lists";
import { readSettings } from "../company";
import { Refusal } from "../refusal";
import { columnPrice, dealPrices, partnerPrices, unitIn, type Deal } from "./prices";
import { dealOf } from "./references";
import { firstUnit, picturesOf, unitChoice } from "./rows";
import { isOutWith, isSold, saleOf, serialPlaces, SEVERAL_HAVE_IT } from "./serials";
import { findGoods, itemName, type StoredGoods } from "./store";
import type { GoodsUnit } from "./units";

/**
 * A row of the barcode table. Slot 0 ties the code to no certain unit, and an empty item to no
 * certain item; `byCode` fills both in.
 */
interface Match {
  goods: number;
  slot: number;
  item: string;
}
/**
 * One place that a serial number has been in. The same number can give several of these, so their
 * order matters to whoever takes the first.
 */
interface Serial {
  goods: number;
  attr: string;
  warehouse: number;
  warehouseName: string;
  batch: string;
}

function found(
  call: Call,
  deal: Deal,
  stored: StoredGoods,
  item: string,
  unit: GoodsUnit,
): Omit<ScannedGoods, "method"> {
  const { goods } = stored;
  const brand = call.db.get<{ name: string }>("SELECT name FROM brand WHERE id = ?", goods.brand);
  const { img, imgBig } = picturesOf(goods.imgs);
  const prices = dealPrices(call.db, stored, deal, unit, item);
  const { last, grade } = partnerPrices(call.db, stored, deal, { unit, item, prices });
  const show = priceShower(call.user);
  // The partner's last price comes first, then his grade, then the price column for this deal.
  // Just null and undefined pass on to the next, so a last price of "0" is kept. With last 9 and
  // grade 8 the price is 9, and the discount is left out below because the price does not come
  // from the grade.
  const price = last?.price ?? grade?.gradePriceOr ?? grade?.gradePrice ?? columnPrice(deal, prices);
  return {
    goods: {
      id: goods.id,
      name: goods.name,
      img,
      imgBig,
      number: goods.number,
      spec: goods.spec,
      location: goods.location,
      brandinfo: brand ?? null,
      is_package: goods.is_package,
      quality_day: goods.quality_day,
      open_multi_unit: goods.open_multi_unit,
      multi_unit_info: unitChoice(stored),
    },
    attr: item,
    attrStr: itemName(stored, item),
    unit: unit.id || "",
    unitName: unit.name,
    price: show(price, lineTells(deal.chooseType)),
    ...(!last &&
      grade?.gradeDiscount && { discount: grade.gradeDiscount, discountPrice: show(grade.gradePrice, "sale") }),
  };
}

/** Where the serial number lies, or where it was sold from when a sale return asks for it. */
function findSerials(call: Call, code: string, isBack: boolean): Serial[] {
  const { db, user, fields } = call;
  const sale = isBack && saleOf(call);
  // An ordinary scan wants a piece that lies somewhere now, a return without a sale one that was
  // sold. With a sale named neither is asked here, as the rows are checked against that sale
  // afterwards.
  const { where, values } = joined([
    ["place.code = ?", code],
    // Whoever scans what has come back to its sale before is told so below.
    !sale && (isBack ? [isSold("place")] : ["here > 0"]),
    granted(db, user, "warehouse", "warehouse"),
  ]);
  // The warehouse asked for comes first, then the place with the latest movement. Its value has to
  // follow those of the conditions, because placeholders are filled by position and this one
  // stands in ORDER BY.
  const found = db.all<Serial>(
    `SELECT goods, attr, warehouse, warehouse.name AS warehouseName, batch FROM (${serialPlaces}) AS place
     JOIN warehouse ON warehouse.id = warehouse ${where} ORDER BY warehouse IS ? DESC, last DESC`,
    ...values,
    idOf(fields, "warehouse"),
  );
  if (!sale) return found;
  // Keeps the goods whose piece is still out with this sale. A code that was found but fits none
  // of them gets its own refusal, while an unknown one returns an empty list and is refused by
  // `byCode`.
  const ofSale = found.filter(({ goods }) => isOutWith(db, sale, goods, code));
  if (found.length && !ofSale.length) throw new Refusal(`串码【${code}】不是原销售单售出的，或已退回`);
  return ofSale;
}

/** What a scanned code stands for: a goods in one of its units, one of its items, or a single piece. */
export function byCode(call: Call): Replies["/goods/getByCode"] {
  const { db, fields } = call;
  const code = textOf(fields, "code").trim();
  const deal = dealOf(call);
  if (!code) throw new Refusal("未识别到条码信息");
  const matches = db.all<Match>(
    `SELECT barcode.* FROM barcode JOIN goods ON goods.id = barcode.goods
     WHERE barcode.code = ? AND productstate = 0 ORDER BY goods.id, slot`,
    code,
  );
  const [match] = matches;
  // Two rows suffice for the chooser, even if both belong to one goods, since unit or item would
  // still be open.
  if (matches.length > 1) return { method: "toChoose" };
  if (match) {
    const stored = findGoods(db, match.goods);
    // The code of goods in several colours does not tell the colour.
    if (!match.item && stored.items.length > 1) return { method: "toChoose" };
    // A code made for one unit brings that unit, any other the one that lists start with. If the
    // slot has no unit any more this is undefined, and `unitIn` steps in below.
    const unit = match.slot
      ? stored.units.find(({ slot }) => slot === match.slot)
      : firstUnit(readSettings(db), stored, deal.chooseType);
    // After the check above there is at most one item to choose from, so the first is the right
    // one; a goods without items gets empty text.
    const item = match.item || (stored.items[0]?.nod ?? "");
    return { method: "add", ...found(call, deal, stored, item, unit ?? unitIn(stored, "")) };
  }
  const isBack = deal.chooseType === chooseTypes.reSale;
  // For deals that do not deal in serial numbers the list stays empty, and the code is refused as
  // not found.
  const serials = knowsSerials(deal.chooseType) ? findSerials(call, code, isBack) : [];
  const [serial] = serials;
  if (!serial) throw new Refusal("未找到该条码对应的商品");
  // Several places of one goods are fine, and the first in order is taken. Several goods under one
  // number are refused.
  if (serials.some(({ goods }) => goods !== serial.goods)) throw new Refusal(SEVERAL_HAVE_IT);
  const stored = findGoods(db, serial.goods);
  // The unit does not come from `firstUnit` here: a setting that starts with the largest one would
  // otherwise turn a single piece into a whole box.
  return {
    method: "toSetSerial",
    ...found(call, deal, stored, serial.attr, unitIn(stored, "")),
    code,
    roomInfo: { batch: serial.batch },
    wareInfo: { id: serial.warehouse, name: serial.warehouseName },
  };
}
