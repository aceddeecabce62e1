import type { AllReference, GoodsRow } from "@contract/replies/goods";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { BillLine } from "../contract/bills";
import { setStorageSync } from "../app/trait/storage";
import { getTab, takeLoaded } from "../app/trait/logic/form";
import { itemGroups, lineFigures, newLine, priceOfAllReference, priceOfItem } from "../app/trait/logic/goods";
import { saveCompany, saveSettings } from "../server/company";
import { trader, type Line } from "./bills";
import type { Ask } from "./client";
import { checkBooks } from "./invariants";
import { startServer } from "./server";

let server: Awaited<ReturnType<typeof startServer>>;
let ask: Ask;

beforeAll(async () => {
  server = await startServer();
  ask = await server.login();
});
afterAll(() => server?.close());

const infoOf = async <T>(...call: Parameters<Ask>) => (await ask(...call)).info as T;

const figures = ["nums", "price", "discount", "discountprice", "total", "tax_price", "tax", "tax_total"];
const words = ["name", "subName", "number", "spec", "unit", "unitName", "warehouse", "warehouseDis", "serial", "data"];
/** What a person can see of a line. */
const shown = (line: BillLine) =>
  Object.fromEntries([
    ...figures.map((name) => [name, Number(line[name] || 0)]),
    ...words.map((name) => [name, String(line[name] ?? "")]),
  ]);

const piecesOf = ({ unit, multi_unit_info }: BillLine) =>
  Number((multi_unit_info as GoodsRow["multi_unit_info"])?.find(({ id }) => id === unit)?.nums ?? 1);

test.each<[string, string, Record<string, string>, Record<string, string>]>([
  ["wholesale", "xs", {}, {}],
  ["retail", "ls", {}, {}],
  ["largest units, with tax", "xs", { unit_max: "1", tax_open: "1" }, {}],
  ["with the new tax method", "xs", { unit_max: "0", tax_open: "1" }, { isCanCalcTaxNew: "1", isAttrNew: "1" }],
])(
  "every goods in every form is sold as its line says, and comes back so: %s",
  async (_, saleType, settings, features) => {
    saveSettings(server.db, settings);
    saveCompany(server.db, features);
    setStorageSync("sysCfg", await infoOf("/sys_cfg/get"));
    const [customer] = await infoOf<{ id: number }[]>("/customer/lists", { limit: 1 });
    const [place] = await infoOf<{ id: number; name: string }[]>("/warehouse/lists", { limit: 1 });
    const person = customer!.id;
    const deal = { chooseType: 4, saleType };
    const rows = await infoOf<GoodsRow[]>("/goods/lists", { getType: "choose", ...deal, person, limit: 1000 });
    const { setStart, setNums, setDiscount } = lineFigures("xs", "drawer");

    const lines: BillLine[] = [];
    for (const row of rows) {
      const query = { goodsId: row.id, unit: row.unit, type: 4, saleType, person };
      const prices = await infoOf<AllReference>("/goods/getAllReference", query);
      for (const item of row.isAttrChoose ? itemGroups(row).flatMap(({ items }) => items) : [undefined]) {
        const line = newLine(row, { code: "xs", warehouse: place!.id, warehouseDis: place!.name, fields: {} }, item);
        setStart(line, item ? priceOfItem(deal, prices, line.attr)! : priceOfAllReference(deal, prices));
        setNums(line, 1);
        setDiscount(line, 90);
        lines.push(line);
      }
    }
    const packed = getTab("sale", lines);
    if (packed.fault !== undefined) throw new Error(packed.fault);
    const { reply, id } = await trader(server.db, ask).post("sale", packed.rows as unknown as Line[], {
      customer: person,
    });
    expect(reply).toMatchObject({ state: "success" });

    const loaded = await infoOf<{ chooseList: BillLine[] }>("/sale/getInfo", { id, method: "edit" });
    expect(takeLoaded(loaded.chooseList).map(shown)).toEqual(lines.map(shown));
    const booked = server.db.all<{ pieces: number }>(
      "SELECT -amount / 10000.0 AS pieces FROM book_stock WHERE bill = ? AND module = 'sale' ORDER BY place",
      id,
    );
    expect(booked.map(({ pieces }) => pieces)).toEqual(lines.map(piecesOf));
    await checkBooks(server.db, ask);
  },
);
