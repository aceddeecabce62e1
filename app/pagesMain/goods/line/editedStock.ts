import type { BillLine } from "@contract/bills";
import { computed, ref } from "vue";
import { onShow, useScreen } from "@/platform/screens";
import { fillIn, getInfo, isOpenBSnByCache, moveLines, toWarehouseChoose, takeBack, passOn } from "@/trait";
import { getLineRules, isSameJh } from "@/trait/logic/goods";
import type { Opening } from "./lineOpening";
import { useLinePieces } from "./linePieces";

interface Steps {
  setNums: (nums: number) => void;
  touch: () => void;
}

/** Where the goods of the edited line lie, and which pieces they are. */
export function useEditedStock({ code, chooseType, saleId }: Opening, line: BillLine, { setNums, touch }: Steps) {
  const screen = useScreen();
  const rules = getLineRules(code);
  const isInbound = isSameJh(code);
  const { isBatch, isSn, isQuality } = isOpenBSnByCache();
  const hasDates = ref(isQuality);
  const hasPlace = () => isInbound || !!line.warehouse;
  const shows = computed(() => ({
    batch: isBatch && hasPlace(),
    date: !!rules.date && hasDates.value && Number(line.quality_day) > 0,
    serial: !!rules.serial && isSn && hasPlace(),
  }));

  async function loadDates() {
    const query = { goodsId: line.goods, warehouse: line.warehouse, type: chooseType, isEdit: 1 };
    const reply = await getInfo("/batch/getStatus", query);
    if (Number(reply?.extInfo.isPt) !== 1) return;
    hasDates.value = true;
    if (Number(line.quality_day) > 0) return;
    fillIn(screen, () => {
      line.quality_day = 1;
    });
  }

  const stock = ref<string | number>("");
  let looks = 0;
  async function updateStock() {
    const look = ++looks;
    const { goods: goodsId, warehouse, attr, batch = "" } = line;
    // Other than prices, stock is looked up by the item alone.
    const query = { goodsId, warehouse, attr: Number(attr) === -1 ? "" : attr, batch };
    const reply = await getInfo("/goods/getTheStockSig", query);
    if (reply && look === looks) stock.value = reply.info.stock;
  }

  const pieces = useLinePieces({
    code,
    chooseType,
    saleId,
    hasBatches: () => isBatch,
    line: () => line,
    isAsking: () => true,
    setNums,
    onPicked: () => void updateStock(),
    isEditor: true,
  });

  onShow(() => {
    const warehouse = takeBack("warehouseChooseRet");
    if (warehouse) {
      moveLines(code, [line], warehouse);
      touch();
      void updateStock();
    }
    // The save was refused for some of the line's numbers: straight on to them, once.
    if (passOn("serialStatusFail") && !pieces.chooseSerials()) takeBack("serialStatusFail");
  });

  if (code === "jh") void loadDates();
  void updateStock();
  return { ...pieces, shows, stock, chooseWarehouse: () => toWarehouseChoose(line.goods) };
}
