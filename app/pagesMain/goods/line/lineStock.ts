import type { GoodsRow, StockEntry } from "@contract/replies/goods";
import type { BillLine } from "@contract/bills";
import { computed, shallowReactive, type Ref } from "vue";
import { getInfo } from "@/trait";
import { getLineRules, isSameJh, stockOf } from "@/trait/logic/goods";
import type { Chooser } from "../chooser/chooser";
import { useLinePieces } from "./linePieces";

interface Given {
  isOpen: Ref<boolean>;
  row: Ref<GoodsRow | undefined>;
  line: Ref<BillLine>;
  setNums: (nums: number) => void;
}

/** What lies in the warehouse of the open line, and which pieces of it the line takes. */
export function useLineStock({ code, chooseType, saleId, company }: Chooser, { isOpen, row, line, setNums }: Given) {
  const rules = getLineRules(code);
  const isInbound = isSameJh(code);

  const hasPlace = computed(() => isInbound || !!line.value.warehouseDis);
  const hasDates = computed(() => company.isQuality && Number(row.value!.quality_day) > 0);
  const shows = computed(() => ({
    batch: !!rules.batch && company.isBatch && hasPlace.value,
    date: !!rules.date && hasDates.value && hasPlace.value,
    serial: !!rules.serial && company.isSn && hasPlace.value,
  }));

  /** Stock in base units by goods and warehouse, as it was at the first look. */
  const known = shallowReactive(new Map<string, StockEntry[]>());
  const placeOf = ({ goods, warehouse }: BillLine) => `${goods}/${warehouse}`;
  /** By line: what there is of its picked day, until something else is picked. */
  const ofDay = shallowReactive(new Map<string, string | number>());
  /** Batches of goods that arrive are new: what lies there is of others. Empty until it is known. */
  function stockFor(of: BillLine) {
    const entries = known.get(placeOf(of));
    const all = entries ? stockOf(entries, { attr: of.attr, batch: isInbound ? "" : of.batch }) : "";
    return ofDay.get(of.uuid) ?? all;
  }
  async function updateStock(of = line.value) {
    ofDay.delete(of.uuid);
    const { goods, warehouse } = of;
    const place = placeOf(of);
    if (!warehouse || known.has(place)) return;
    const reply = await getInfo("/goods/getTheStock", { goodsId: goods, warehouse });
    if (reply) known.set(place, reply.info);
  }

  const pieces = useLinePieces({
    code,
    chooseType,
    saleId,
    hasBatches: () => company.isBatch,
    line: () => line.value,
    isAsking: () => isOpen.value,
    setNums,
    onPicked(nums) {
      void updateStock();
      if (nums !== undefined) ofDay.set(line.value.uuid, nums);
    },
  });
  return { ...pieces, shows, stockFor, updateStock };
}
