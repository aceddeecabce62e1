import { withoutTax } from "../../contract/tax";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { taxInBuying } from "../goods/buying";

interface LastCost {
  /** Of one piece, in ten-thousandths. */
  cost: number;
  /** Of the bill that moved it. */
  place: number;
}

/**
 * What one piece of a goods' item has last cost, for pieces that leave beyond the stock. Up to `start` the books tell it;
 * who works out the costs from there on hands them to `remember`.
 */
export class LastCosts {
  private readonly inWarehouse = new Map<number, LastCost>();
  private inAny: LastCost | undefined;
  private firstPriced: number | undefined;
  private taxNow: string | undefined;

  constructor(
    private readonly db: Db,
    private readonly goods: number,
    private readonly attr: string,
    private readonly start: number,
  ) {}

  remember(warehouse: number, last: LastCost) {
    this.inWarehouse.set(warehouse, last);
    this.inAny = last;
  }

  /** For a bill at that place: what a piece last cost in this warehouse, else in any, else their buying price. */
  costAt(warehouse: number, place: number): number {
    return (
      this.known(this.inWarehouse.get(warehouse), warehouse) ?? this.known(this.inAny) ?? this.buyingPriceAt(place)
    );
  }

  /** Without a warehouse: in any. Until the first pieces come at a price of their own, nobody knows what one costs. */
  private known(remembered: LastCost | undefined, warehouse?: number): number | undefined {
    const first = this.placeOfFirstPrice();
    if (remembered && remembered.place >= first) return remembered.cost;
    return first < this.start ? this.bookedSince(first, warehouse) : undefined;
  }

  private placeOfFirstPrice(): number {
    this.firstPriced ??=
      this.db.get<{ place: number | null }>(
        "SELECT min(place) AS place FROM book_stock WHERE goods = ? AND attr = ? AND value IS NOT NULL",
        this.goods,
        this.attr,
      )!.place ?? Number.MAX_SAFE_INTEGER;
    return this.firstPriced;
  }

  private bookedSince(first: number, warehouse?: number): number | undefined {
    let where = "goods = ? AND attr = ? AND place BETWEEN ? AND ?";
    const values = [this.goods, this.attr, first, this.start - 1];
    if (warehouse !== undefined) {
      where += " AND warehouse = ?";
      values.push(warehouse);
    }
    const last = this.db.get<{ cost: number }>(
      `SELECT abs(coalesce(value, cost) * 1.0 / amount) AS cost FROM book_stock
       WHERE ${where} AND (amount < 0 OR value IS NOT NULL) ORDER BY place DESC, id DESC LIMIT 1`,
      ...values,
    );
    return last?.cost;
  }

  /** Without tax. Price and tax are those of the time when the bill at that place was first approved. */
  private buyingPriceAt(place: number): number {
    const taxThen = this.db.get<{ rate: string }>(
      "SELECT rate FROM former_buying_tax WHERE until >= ? ORDER BY until LIMIT 1",
      place,
    );
    const price = buyingPrice(this.db, this.goods, this.attr, place);
    return withoutTax(price, taxThen?.rate ?? this.presentTax()).toNumber();
  }

  private presentTax(): string {
    this.taxNow ??= taxInBuying(readSettings(this.db));
    return this.taxNow;
  }
}

/**
 * Of one piece, as the company enters it, when the bill at that place was first approved. An item without a price of its
 * own has that of its goods.
 */
function buyingPrice(db: Db, goods: number, attr: string, place: number): number {
  // A price that was changed since stands in `former_buy`, with the last place that it held for.
  const priceThen = (item: string, now: string) =>
    `ifnull((SELECT buy FROM former_buy WHERE goods = goods.id AND item = ${item} AND until >= ? ORDER BY until LIMIT 1), ${now})`;
  const row = db.get<{ price: number }>(
    `SELECT coalesce(nullif(${priceThen("?", "item.buy")}, 0), ${priceThen("''", "goods.buy")}) / 10000.0 AS price FROM goods
     LEFT JOIN goods_price item ON item.goods = goods.id AND slot = 0 AND item = ? WHERE goods.id = ?`,
    attr,
    place,
    place,
    attr,
    goods,
  );
  return row?.price ?? 0;
}
