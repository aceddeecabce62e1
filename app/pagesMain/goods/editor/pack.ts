import type { Numeric } from "@contract/decimal";
import { spot } from "@contract/items";
import { priceNames } from "@contract/prices";
import type { GoodsInfo } from "@contract/replies/goods";
import {
  noParts,
  stockSpot,
  valueAt,
  type Draft,
  type OpeningRow,
  type Parts,
  type SpotValues,
  type StockKey,
} from "./draft";
import { openingEntries } from "./stock";

const isOne = (value: unknown) => Number(value) === 1;
const pricesOf = (value: (key: keyof SpotValues) => Numeric) =>
  Object.fromEntries(priceNames.map((key) => [key, value(key)]));

function cellsOf({ multiPriceList, multiPriceBaseList, storage }: GoodsInfo) {
  const cells: Parts["cells"] = {};
  for (const list of [multiPriceList, multiPriceBaseList]) {
    for (const [slot, entries] of Object.entries(list)) {
      for (const entry of entries) {
        cells[spot(Number(slot), entry.nod)] = { ...pricesOf((key) => entry[key]), code: entry.code };
      }
    }
  }
  for (const key of [...priceNames, "code"] as const) {
    const ofItems = key === "code" ? storage.codeCfgRet : storage[`${key}_priceCfgRet`];
    for (const { id, val } of ofItems ?? []) {
      const at = spot(0, id);
      cells[at] ??= {};
      cells[at][key] = val;
    }
  }
  return cells;
}

function itemStockOf({ stockNumsCfgRet = {}, stockPriceCfgRet = {} }: GoodsInfo["storage"]) {
  const itemStock: Parts["itemStock"] = {};
  const take = (key: StockKey, lists: typeof stockNumsCfgRet) => {
    for (const [warehouse, list] of Object.entries(lists)) {
      for (const { id, val } of list) {
        const at = stockSpot(warehouse, id);
        itemStock[at] ??= {};
        itemStock[at][key] = val;
      }
    }
  };
  take("nums", stockNumsCfgRet);
  take("price", stockPriceCfgRet);
  return itemStock;
}

/**
 * The rows of a goods that has opening stock. Without any it is like a new one: an entry of nothing for each item in each
 * warehouse could be more than the server takes.
 */
function openingRows(rows: OpeningRow[], itemStock: Parts["itemStock"]) {
  const isEntered = [...rows, ...Object.values(itemStock)].some(({ nums }) => Number(nums));
  return isEntered ? rows : undefined;
}

/** What the draft holds in its own way; everything else goes back as it came. */
const unpacked = new Set([
  "classinfo",
  "brandinfo",
  "unitinfo",
  "imgs",
  "imgsBig",
  "attrList",
  "storage",
  "multiList",
  "multiAll",
  "multiPriceList",
  "multiPriceBaseList",
]);

export function unpackGoods(loaded: GoodsInfo) {
  const { storage, multiAll, imgsBig } = loaded;
  const { attributeChooseRet: chosen, stockCfgRet } = storage;
  const rest = Object.entries(loaded).filter(([name]) => !unpacked.has(name));
  const form = Object.fromEntries(
    rest.map(([name, value]) => [name, typeof value === "object" && value ? JSON.stringify(value) : (value ?? "")]),
  ) as Draft["form"];
  const itemStock = itemStockOf(storage);
  const parts: Parts = {
    ...noParts(),
    openMultiUnit: isOne(loaded.open_multi_unit),
    units: multiAll.map(({ id, index, nums, name_or }) => ({ slot: index, id, name: name_or, nums })),
    tree: chosen.or,
    items: (chosen.moreArr.length ? chosen.moreArr : chosen.sigArr).map(({ id, name }) => ({ id, name })),
    totalStr: chosen.totalStr,
    defPrice: isOne(loaded.defPrice),
    defCode: isOne(storage.defCodeSwitch),
    cells: cellsOf(loaded),
    stock: openingRows(stockCfgRet, itemStock),
    itemStock,
  };
  const shown = Object.fromEntries(
    (["class", "brand", "unit"] as const).map((field) => [field, loaded[`${field}info`]?.name ?? ""]),
  );
  return { form: { ...form, imgs: imgsBig.join(",") }, shown, parts };
}

/** Unit prices travel by unit, or by unit and item; barcodes go along unless only one of both differs by item. */
function unitParts(draft: Draft) {
  const { items, openMultiUnit, units, defPrice, defCode } = draft;
  const open = openMultiUnit ? units : [];
  const entry = (slot: number, item = "") => ({
    ...pricesOf((key) => valueAt(draft, key, slot, item)),
    code: valueAt(draft, "code", slot, item),
  });
  const prices = defPrice
    ? open.map(({ slot, id }) =>
        items.map(({ id: nod, name }) => ({
          index: String(slot),
          nod,
          name,
          ...entry(slot, nod),
          enable: 1,
          unit: id,
        })),
      )
    : open.map(({ slot, id }) => ({ index: slot, unit: id, ...entry(slot) }));
  const itemCodes = () =>
    open.flatMap(({ slot }) =>
      items.map(({ id: nod }) => ({ index: String(slot), nod, code: valueAt(draft, "code", slot, nod) })),
    );
  const unitCodes = () =>
    open.map(({ slot }) => ({ index: slot, code: valueAt(draft, "code", slot) })).filter(({ code }) => code);
  function codes() {
    if (defPrice === defCode) return [];
    return defCode ? itemCodes() : unitCodes();
  }
  return {
    multi_unit_info: open.map(({ id, nums }) => ({ id, nums: String(nums) })),
    multi_price_info: prices,
    code_info: codes(),
  };
}

/** What `/goods/save` takes beside the goods' own fields. */
export function packGoods(draft: Draft) {
  const { form, items, openMultiUnit, defPrice, defCode } = draft;
  const lists = {
    attr: items.map(({ id, name }) => ({
      nod: id,
      name,
      ...pricesOf((key) => valueAt(draft, key, 0, id) || 0),
      code: valueAt(draft, "code", 0, id),
      enable: 1,
    })),
    start_stock: openingEntries(draft, draft.stock),
    ...unitParts(draft),
  };
  return {
    ...(pricesOf((key) => form[key] || 0) as Record<string, number | string>),
    ...Object.fromEntries(Object.entries(lists).map(([name, list]) => [name, JSON.stringify(list)])),
    start_stock_attr: items.length ? 1 : "",
    open_multi_unit: Number(openMultiUnit),
    defPrice: Number(defPrice),
    defCode: Number(defCode),
  };
}
