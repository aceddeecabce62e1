import { EMPTY_BATCH, type BillLine } from "@contract/bills";
import { computed, ref, type Ref } from "vue";
import { onShow } from "@/platform/screens";
import {
  _cfm,
  _err,
  _errSnAlready,
  _scan,
  accAdd,
  getInfo,
  isSnCfg,
  postByToken,
  removeStorageSync,
  setStorageSync,
  takeStorageSync,
  toBatchChoose,
  toProductTimeChoose,
  toSnCfg,
  toSnChoose,
} from "@/trait";
import { getLineRules, getSigAttr, isSameJh, type GoodsRow } from "@/trait/logic/goods";
import type { Chooser } from "./chooser";
import { SERIALS } from "./serials";
import type { StockRow } from "./stockPick";

interface StockEntry {
  batch: string;
  nums: string | number;
}
interface Given {
  isOpen: Ref<boolean>;
  row: Ref<GoodsRow | undefined>;
  line: Ref<BillLine>;
  setNums: (nums: number) => void;
}

const SOLD = 5;

/** What lies in the warehouse of the open line, and which pieces of it the line takes. */
export function useLineStock({ code, chooseType, company }: Chooser, { isOpen, row, line, setNums }: Given) {
  const rules = getLineRules(code);
  const isInbound = isSameJh(code);
  const type = chooseType === SOLD ? 1 : 0;

  const hasWarehouse = computed(() => !!line.value.warehouseDis);
  const hasDates = computed(() => company.isQuality && Number(row.value!.quality_day) > 0);
  const shows = computed(() => ({
    batch: !!rules.batch && company.isBatch && (isInbound || hasWarehouse.value),
    date: !!rules.date && hasDates.value && (isInbound || hasWarehouse.value),
    serial: !!rules.serial && company.isSn && (isInbound || hasWarehouse.value),
  }));

  /** Stock in base units by goods and warehouse, as it was at the first look. */
  const known = new Map<string, StockEntry[]>();
  const stock = ref<string | number>(0);
  const place = () => `${line.value.goods}/${line.value.warehouse}`;
  async function updateStock() {
    const { goods, warehouse } = line.value;
    const asked = place();
    stock.value = 0;
    if (!warehouse) return;
    const list =
      known.get(asked) ?? (await getInfo<StockEntry[]>("/goods/getTheStock", { goodsId: goods, warehouse }))?.info;
    if (!list) return;
    known.set(asked, list);
    if (asked !== place()) return;
    const { batch } = line.value;
    const ofBatch = batch ? list.filter((entry) => (entry.batch || EMPTY_BATCH) === batch) : list;
    stock.value = ofBatch.reduce((sum, { nums }) => accAdd(sum, nums), 0);
  }

  const query = () => {
    const { warehouse, goods } = line.value;
    return { warehouse, goods, attr: getSigAttr(row.value!) };
  };
  async function chooseBatch() {
    if (await _cfm("切换批次数据可能发生改变，确定切换吗？")) toBatchChoose(query(), code);
  }
  async function chooseDate() {
    const sure = await _cfm("切换生产日期数据可能发生改变，确定切换吗？");
    if (sure) toProductTimeChoose(query(), line.value.batch ?? "", code);
  }

  const codes = () => (isSnCfg(line.value) ? line.value.serial!.split(",") : []);
  /** Numbered pieces count themselves. */
  function setSn(now: readonly string[]) {
    line.value.serial = now.join(",");
    setNums(now.length);
  }
  function chooseSerials() {
    if (codes().length) setStorageSync(SERIALS, codes());
    else removeStorageSync(SERIALS);
    const { batch = "" } = line.value;
    if (isInbound) toSnCfg();
    else toSnChoose(query(), { batch: batch === EMPTY_BATCH ? "" : batch, type });
  }
  async function scanSerial() {
    const found = (await _scan())?.trim();
    if (!found || !(await _cfm(`序列号：${found}`))) return;
    if (codes().includes(found)) return _errSnAlready();
    if (!isInbound) {
      const { warehouse, goods, batch = "" } = line.value;
      const asked = { warehouse, goods, attr: "", batch, code: found, type };
      const { ok, message } = await postByToken("/serial/getInfo", asked);
      if (!ok) return _err(message);
    }
    setSn([...codes(), found]);
  }

  /** Numbers of another batch do not belong to this one. */
  function setBatch(batch: string) {
    line.value.batch = batch;
    if (!isInbound && codes().length) setSn([]);
    void updateStock();
  }

  onShow(() => {
    if (!isOpen.value) return;
    const batch = takeStorageSync<StockRow>("batchCfgRet");
    if (batch) {
      setBatch(batch.batch ?? "");
      if (batch.product_time_str) line.value.product_time_str = batch.product_time_str;
    }
    const date = takeStorageSync<StockRow>("productTimeCfgRet");
    if (date) {
      line.value.product_time_str = date.product_time_str ?? "";
      stock.value = date.nums ?? stock.value;
    }
    const serials = takeStorageSync<string[]>(SERIALS);
    if (serials) setSn(serials);
  });

  return { shows, stock, updateStock, setBatch, chooseBatch, chooseDate, chooseSerials, scanSerial };
}
