import type { CountUnit, StocktakeLine } from "@contract/stocktake";
import { jump } from "@/trait";
import { isOne } from "@/trait/logic/goods";

const query = (line: StocktakeLine, warehouse: string, unit?: CountUnit) => {
  const of = unit ? { id: unit.id, name: unit.nameOr } : line.unitinfo;
  return {
    warehouse,
    goods: line.id,
    mid: line.mid,
    attr: line.a_nod,
    ...(of && { unitId: of.id, unitName: of.name }),
    isNotBaseUnit: unit ? 1 : 0,
    zmNums: unit ? unit.sjNumsOr : line.zmNums,
  };
};

export const toSerials = (line: StocktakeLine, warehouse: string, unit?: CountUnit) =>
  jump("nt", "/pagesOther/roomCheck/snChoose", query(line, warehouse, unit));

export const toBatches = (line: StocktakeLine, warehouse: string, unit?: CountUnit) =>
  jump("nt", "/pagesOther/roomCheck/batchChoose", {
    ...query(line, warehouse, unit),
    unitNums: unit?.nums ?? 1,
    ...(isOne(line.isEnableNums1) && { sjNums1: line.sjNums1 }),
  });
