import { EMPTY_BATCH, type BillLine } from "@contract/bills";
import { computed, ref, shallowReactive, type Ref } from "vue";
import { onShow } from "@/platform/screens";
import {
  _cfm,
  _err,
  _errBatchChoose,
  _errSnAlready,
  _scan,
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
import { attrKeyOf, getLineRules, isSameJh, stockOf, type GoodsRow, type StockEntry } from "@/trait/logic/goods";
import type { Chooser } from "./chooser";
import { SERIALS } from "./serials";
import type { StockRow } from "./stockPick";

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
  const known = shallowReactive(new Map<string, StockEntry[]>());
  const placeOf = ({ goods, warehouse }: BillLine) => `${goods}/${warehouse}`;
  /** Batches of goods that arrive are new: what lies there is of others. Empty until it is known. */
  function stockFor(of: BillLine) {
    const entries = known.get(placeOf(of));
    return entries ? stockOf(entries, { attr: of.attr, batch: isInbound ? "" : of.batch }) : "";
  }
  /** Of the picked day only, until something else is picked. */
  const ofDay = ref<string | number>();
  const stock = computed(() => ofDay.value ?? stockFor(line.value));
  async function updateStock(of = line.value) {
    ofDay.value = undefined;
    const { goods, warehouse } = of;
    const place = placeOf(of);
    if (!warehouse || known.has(place)) return;
    const reply = await getInfo<StockEntry[]>("/goods/getTheStock", { goodsId: goods, warehouse });
    if (reply) known.set(place, reply.info);
  }

  const isItem = () => Number(line.value.attr) !== -1;
  const query = () => {
    const { warehouse, goods } = line.value;
    return { warehouse, goods, attr: attrKeyOf(line.value) };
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
    if (isItem() && !isInbound && company.isBatch && !line.value.batch) return _errBatchChoose();
    const found = (await _scan())?.trim();
    if (!found || !(await _cfm(`序列号：${found}`))) return;
    if (codes().includes(found)) return _errSnAlready();
    if (!isInbound) {
      const asked = { ...query(), attr: isItem() ? line.value.attr : "", batch: line.value.batch, code: found, type };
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
      // Where numbers are kept, the items of a goods are counted anew.
      if (isItem() && company.isSn) setSn([]);
      if (batch.product_time_str) line.value.product_time_str = batch.product_time_str;
    }
    const date = takeStorageSync<StockRow>("productTimeCfgRet");
    if (date) {
      line.value.product_time_str = date.product_time_str ?? "";
      ofDay.value = date.nums;
    }
    const serials = takeStorageSync<string[]>(SERIALS);
    if (serials) setSn(serials);
  });

  return { shows, stock, stockFor, updateStock, setBatch, chooseBatch, chooseDate, chooseSerials, scanSerial };
}
