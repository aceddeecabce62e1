import { readSettings, type Settings } from "../company";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import { balance } from "./books";
import { among, broughtBackCodes, soldCodes } from "./codes";
import { revalue, toCoins } from "./cost";
import { followPiece } from "./soldPieces";

interface TouchedSerial {
  goods: number;
  code: string;
  /** Opening stock has none. */
  bill: number | null;
  line: number;
}

interface Spot {
  goods: number;
  attr: string;
  warehouse: number;
  batch: string;
}

/**
 * What one action has moved. Undoing and booking only write rows; `judge` then looks at the result, so that a bill
 * whose goods are partly sold can still be saved again.
 */
export class Change {
  private readonly stock = new Map<string, Spot & { units: number }>();
  /** From which place on the costs of an item are to be worked out anew. */
  private readonly costsFrom = new Map<string, { goods: number; attr: string; place: number }>();
  private readonly serials = new Map<string, TouchedSerial>();
  private readonly customers = new Set<number>();

  /** As they are now, for all that the action books. */
  readonly settings: Settings;

  /** `lineCalled`: how a refusal names one of the bill's lines. */
  constructor(
    private readonly db: Db,
    private readonly lineCalled = (line: number) => `第${line + 1}行`,
  ) {
    this.settings = readSettings(db);
  }

  touchStock({ goods, attr, warehouse, batch: entered }: Spot, units: number) {
    const batch = this.settings.enable_batch === "1" ? entered : "";
    const key = [goods, attr, warehouse, batch].join("\n");
    const spot = this.stock.get(key) ?? { goods, attr, warehouse, batch, units: 0 };
    spot.units += units;
    this.stock.set(key, spot);
  }

  touchCost({ goods, attr, place }: { goods: number; attr: string; place: number }) {
    const item = `${goods}\n${attr}`;
    const first = Math.min(this.costsFrom.get(item)?.place ?? place, place);
    this.costsFrom.set(item, { goods, attr, place: first });
  }

  touchSerial({ goods, code, bill, line }: TouchedSerial) {
    this.serials.set(`${goods}\n${code}`, { goods, code, bill, line });
  }

  touchStoredValue(customer: number) {
    this.customers.add(customer);
  }

  judge() {
    this.judgeSerials();
    if (this.settings.not_zero_sale === "1") this.judgeStock();
    for (const customer of this.customers) {
      if (balance(this.db, "stored", customer).startsWith("-")) throw new Refusal("客户余额不足");
    }
    const round = toCoins(this.settings);
    for (const { goods, attr, place } of this.costsFrom.values()) revalue(this.db, goods, attr, place, round);
  }

  /** Batch by batch, or all together where nobody sees batches. */
  private judgeStock() {
    for (const { goods, attr, warehouse, batch, units } of this.stock.values()) {
      if (units >= 0) continue;
      const { left } = this.db.get<{ left: number }>(
        `SELECT ifnull(sum(amount), 0) AS left FROM stock
         WHERE goods = ? AND attr = ? AND warehouse = ? AND (? = 0 OR batch = ?)`,
        goods,
        attr,
        warehouse,
        Number(this.settings.enable_batch),
        batch,
      )!;
      if (left < 0) throw new Refusal(`[ ${goodsTitle(this.db, goods, attr)} ]库存不足`);
    }
  }

  private judgeSerials() {
    const wrong = [...this.serials.values()].filter((serial) => !isSerialSound(this.db, serial));
    if (!wrong.length) return;
    const line = Math.min(...wrong.map((serial) => serial.line));
    const codes = wrong.filter((serial) => serial.line === line).map(({ code }) => code);
    throw new Refusal(`${this.lineCalled(line)}串码【${codes.join(",")}】状态不正确`);
  }
}

/** "茶 / 红" for an item, "茶" for a goods without. */
export function goodsTitle(db: Db, goods: number, attr: string): string {
  const found = db.get<{ name: string; item: string | null }>(
    `SELECT goods.name, goods_item.name AS item FROM goods
     LEFT JOIN goods_item ON goods_item.goods = goods.id AND item = ? WHERE goods.id = ?`,
    attr,
    goods,
  );
  return [found?.name, found?.item].filter(Boolean).join(" / ");
}

/** In no warehouse more than once, nowhere less than not at all; and nothing comes back that was never sold. */
function isSerialSound(db: Db, { goods, code, bill }: TouchedSerial): boolean {
  const of = "FROM book_serial WHERE goods = ? AND code = ?";
  const isWrong = db.get(
    `SELECT 1 ${of} GROUP BY attr, warehouse HAVING sum(moved) NOT IN (0, 1)
     UNION ALL SELECT 1 ${of} GROUP BY code HAVING sum(moved) > 1
     UNION ALL SELECT 1 ${of} GROUP BY code HAVING max(${among("type", broughtBackCodes)}) > max(${among("type", soldCodes)})`,
    goods,
    code,
    goods,
    code,
    goods,
    code,
  );
  if (isWrong) return false;
  // A return made from a sale takes nothing that another one sold. Whoever sells the piece next is not asked for that.
  return !followPiece(db, goods, code).strays.some((stray) => stray.bill === bill || stray.sale === bill);
}
