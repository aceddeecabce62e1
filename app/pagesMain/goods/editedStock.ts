import type { BillLine } from "@contract/bills";
import { computed, ref } from "vue";
import { cfgUiFeedback } from "@/config/feedback";
import { onShow } from "@/platform/screens";
import {
  _cfm,
  _err,
  _errSnAlready,
  _errWareChoose,
  _scan,
  getInfo,
  getStorageSync,
  isOpenBSnByCache,
  isSnCfg,
  postByToken,
  removeStorageSync,
  setStorageSync,
  takeStorageSync,
  toBatchChoose,
  toProductTimeChoose,
  toSnCfg,
  toSnChoose,
  toWarehouseChoose,
  type Named,
} from "@/trait";
import { attrKeyOf, getLineRules, isSameJh } from "@/trait/logic/goods";
import type { Opening } from "./lineOpening";
import { SERIALS } from "./serials";
import type { StockRow } from "./stockPick";

interface Steps {
  setNums: (nums: number) => void;
  touch: () => void;
}

const SOLD = 5;

/** Where the goods of the edited line lie, and which pieces they are. */
export function useEditedStock({ code, chooseType }: Opening, line: BillLine, { setNums, touch }: Steps) {
  const rules = getLineRules(code);
  const isInbound = isSameJh(code);
  const type = chooseType === SOLD ? 1 : 0;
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
    if (!(Number(line.quality_day) > 0)) line.quality_day = 1;
  }

  /** Other than prices, stock is looked up by the item alone. */
  const itemOf = ({ attr }: BillLine) => (Number(attr) === -1 ? "" : attr);
  const stock = ref<string | number>("");
  let looks = 0;
  async function updateStock() {
    const look = ++looks;
    const { goods: goodsId, warehouse, batch = "" } = line;
    const query = { goodsId, warehouse, attr: itemOf(line), batch };
    const reply = await getInfo<{ stock: string | number }>("/goods/getTheStockSig", query);
    if (reply && look === looks) stock.value = reply.info.stock;
  }

  const codes = () => (isSnCfg(line) ? line.serial!.split(",") : []);
  /** Numbered pieces count themselves. */
  function setSerials(now: readonly string[]) {
    line.serial = now.join(",");
    setNums(now.length);
  }

  const place = () => ({ warehouse: line.warehouse, goods: line.goods, attr: attrKeyOf(line) });
  async function chooseBatch() {
    if (!line.warehouse) _errWareChoose();
    else if (await _cfm("切换批次数据可能发生改变，确定切换吗？")) toBatchChoose(place());
  }
  async function chooseDate() {
    if (!line.warehouse) _errWareChoose();
    else if (await _cfm("切换生产日期数据可能发生改变，确定切换吗？")) toProductTimeChoose(place(), line.batch ?? "");
  }

  /** Why no serial number can be taken from the stock yet; "" when one can. */
  function faultOf(step: "选择" | "扫码"): string {
    if (isInbound) return "";
    if (!line.warehouse) return cfgUiFeedback.errWareChooseTips;
    if (!itemOf(line)) return "";
    if (isBatch && !line.batch) return cfgUiFeedback.errBatchChooseTips;
    return isSn ? "" : `无串码无法${step}`;
  }
  /** false when no screen could open. */
  function chooseSerials(): boolean {
    const fault = faultOf("选择");
    if (fault) {
      _err(fault);
      return false;
    }
    if (codes().length) setStorageSync(SERIALS, codes());
    if (isInbound) return toSnCfg();
    return toSnChoose(place(), { batch: line.batch, type, serial: codes().join(",") });
  }
  async function scanSerial() {
    const fault = faultOf("扫码");
    if (fault) return _err(fault);
    const found = (await _scan())?.trim();
    if (!found || !(await _cfm(`序列号：${found}`))) return;
    if (!isInbound) {
      const query = { ...place(), attr: itemOf(line), batch: line.batch, code: found, type };
      const { ok, message } = await postByToken("/serial/getInfo", query);
      if (!ok) return _err(message);
    }
    if (codes().includes(found)) _errSnAlready();
    else setSerials([...codes(), found]);
  }

  /** What was picked from the stock of another warehouse does not lie in this one. */
  function moveTo({ id, name }: Named) {
    const isOther = name !== line.warehouseDis;
    Object.assign(line, { warehouse: id, warehouseDis: name });
    touch();
    if (!isOther || isInbound) return;
    line.product_time_str = "";
    if (isBatch) line.batch = "";
    if (isBatch || isSn) setSerials([]);
  }

  onShow(() => {
    const batch = takeStorageSync<StockRow | string>("batchCfgRet");
    if (batch) {
      const picked = typeof batch === "string" ? { batch } : batch;
      Object.assign(line, { batch: picked.batch ?? "", product_time_str: picked.product_time_str ?? "" });
      if (isSn && !isInbound) setSerials([]);
    }
    const date = takeStorageSync<StockRow>("productTimeCfgRet");
    if (date) line.product_time_str = date.product_time_str ?? "";
    const serials = takeStorageSync<string[]>(SERIALS);
    if (serials) setSerials(serials);
    const warehouse = takeStorageSync<Named>("warehouseChooseRet");
    if (warehouse) moveTo(warehouse);
    if (batch || warehouse) void updateStock();
    // The save was refused for some of the line's numbers: straight on to them, once.
    if (getStorageSync("serialStatusFail") && !chooseSerials()) removeStorageSync("serialStatusFail");
  });

  if (code === "jh") void loadDates();
  void updateStock();
  const chooseWarehouse = () => toWarehouseChoose(line.goods);
  return { isInbound, shows, stock, chooseWarehouse, chooseBatch, chooseDate, chooseSerials, scanSerial };
}
