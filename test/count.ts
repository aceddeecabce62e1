import { rowFigures, type StocktakeLine } from "../contract/stocktake";
import type { Db } from "../server/db/database";
import type { Ask } from "./client";

type Fields = Record<string, string | number>;

/** What a phone posts that has counted these lines in one warehouse. */
export async function postedCount(
  ask: Ask,
  counted: StocktakeLine[],
  warehouse: number,
  unit: number,
): Promise<Fields> {
  const { number, new_token } = (await ask("/number/get", { module: "PDD" })).info as Record<string, string>;
  const rows = counted.map((line) => ({
    warehouse,
    mid: line.mid,
    attr: line.a_nod || "-1",
    goods: line.id,
    unit: line.unitinfo?.id ?? unit,
    batch: "",
    product_time_str: "",
    empty_batch: 1,
    serial: "",
    ...rowFigures(line),
  }));
  return {
    id: "",
    number: number!,
    new_token: new_token!,
    time: "2026-03-05 18:00:00",
    user: 1,
    data: "",
    total: 0,
    warehouse,
    file: "",
    forceAud: 0,
    tab: JSON.stringify(rows),
    sn_cfg: "[]",
    batch_cfg: "[]",
    goods_cfg: JSON.stringify({ checkedList: counted }),
  };
}

/** The same for so many goods, five of each. */
export async function countOf(db: Db, ask: Ask, lines: number): Promise<Fields> {
  const goods: StocktakeLine[] = [];
  for (let page = 1; goods.length < lines; page++) {
    const { info } = await ask("/goods/pdLists", { warehouse: 1, getType: "choose", page, limit: 1000 });
    if (!(info as object[]).length) throw new Error(`There are no ${lines} goods`);
    const found = (info as StocktakeLine[]).filter(({ isBatch, isSerial }) => !isBatch && !isSerial);
    goods.push(...found.map((line) => ({ ...line, sjNums: 5 })));
  }
  const { unit } = db.get<{ unit: number }>("SELECT min(id) AS unit FROM unit")!;
  return postedCount(ask, goods.slice(0, lines), 1, unit);
}
