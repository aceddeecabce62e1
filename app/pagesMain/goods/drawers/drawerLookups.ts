import type { GoodsRow, Reference, UnitEntry } from "@contract/replies/goods";
import type { BillLine } from "@contract/bills";
import { _act, _err, awaitPrice, getInfo, getReference } from "@/trait";
import { attrKeyOf, changeUnit, type Choice, type LineFigures } from "@/trait/logic/goods";
import type { Chooser } from "../chooser/chooser";

type Asked = Pick<BillLine, "goods" | "unit" | "warehouse">;

/** Prices of a goods and its items in one unit, for the partner of the bill. */
export async function askPrices(chooser: Chooser, { goods, unit, warehouse }: Asked) {
  const { chooseType: type, saleType, person, isPackdis } = chooser;
  const reply = await getInfo("/goods/getAllReference", {
    goodsId: goods,
    unit,
    type,
    saleType,
    person,
    ...(isPackdis && { warehouse, isPackdis: 1 }),
  });
  return reply?.info;
}

/** Prices to go by for the open line; what is missing has been told. */
export async function findPrices(chooser: Chooser, open: () => BillLine): Promise<Reference["list"] | undefined> {
  if (chooser.isPriceHidden) return void _err("无法查看价格参考");
  const { chooseType: type, saleType, person, isPackdis } = chooser;
  const line = open();
  const { goods: id, unit, warehouse } = line;
  const query = { type, saleType, id, attr: attrKeyOf(line), warehouse, person, unit };
  const found = await getReference({ ...query, ...(isPackdis && { isPackdis: 1 as const }) });
  if (open() !== line || line.unit !== unit) return undefined;
  if (found && !found.list.length) _err("暂无参考价");
  return found?.list.length ? found.list : undefined;
}

export async function pickUnit({ multi_unit_info }: GoodsRow) {
  const units = multi_unit_info ?? [];
  if (!units.length) return void _err("开启多单位但未维护选项");
  const picked = await _act(
    units.map(({ name }) => name),
    units,
  );
  return picked?.value;
}

/** Counts a choice in another unit. Unless it had a price there, this is still to be asked for. */
export function countIn(figures: LineFigures, choice: Choice, { id, nameOr }: UnitEntry) {
  const { line } = choice;
  const isPriced = choice.isPriceTyped || !choice.findPrice;
  choice.isPriceTyped = changeUnit(figures, line, { unit: id, unitName: nameOr }, isPriced);
  choice.lastPriceDay = "";
  if (choice.isPriceTyped) return;
  figures.setNums(line, line.nums);
  figures.setPrice(line, 0);
  awaitPrice(line);
}
