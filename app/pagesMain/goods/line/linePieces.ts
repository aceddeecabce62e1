import { EMPTY_BATCH, type BillLine } from "@contract/bills";
import { chooseTypes } from "@contract/codes";
import { cfgUiFeedback } from "@/config/feedback";
import { onShow } from "@/platform/screens";
import {
  _cfm,
  _err,
  _errBatchChoose,
  _errWareChoose,
  _scan,
  codesOf,
  holdSaves,
  postByToken,
  toBatchChoose,
  toProductTimeChoose,
  toSnCfg,
  toSnChoose,
  handOver,
  takeBack,
} from "@/trait";
import { attrKeyOf, isSameJh } from "@/trait/logic/goods";
import { SERIALS } from "./serials";

interface Place {
  code: string;
  chooseType: number;
  /** Of a return made from a sale: only what that one sold comes back. */
  saleId: string;
  /** The company keeps batches. */
  hasBatches: () => boolean;
  line: () => BillLine;
  /** Whether what the pickers hand back is for this line. */
  isAsking: () => boolean;
  setNums: (nums: number) => void;
  /** Another part of the stock counts now; `nums` is what a picked day has of it. */
  onPicked: (nums?: string | number) => void;
  /** The editor asks for an item's batch before its serial numbers, and knows the empty batch from any. */
  isEditor?: true;
}

/** Which pieces of the stock a line takes, or brings along: by batch, day of making and serial number. */
export function useLinePieces({
  code,
  chooseType,
  saleId,
  hasBatches,
  line,
  isAsking,
  setNums,
  onPicked,
  isEditor,
}: Place) {
  const isInbound = isSameJh(code);
  const type = chooseType === chooseTypes.reSale ? 1 : 0;
  const module = isEditor ? "" : code;
  const place = () => ({ warehouse: line().warehouse, goods: line().goods, attr: attrKeyOf(line()) });
  const itemOf = ({ attr }: BillLine) => (Number(attr) === -1 ? "" : attr);

  /** Pieces that arrive are new; all others lie in a warehouse, those of an item in a batch. */
  function isPlaced(needsBatch: boolean): boolean {
    if (isInbound) return true;
    if (!line().warehouse) _errWareChoose();
    else if (needsBatch && itemOf(line()) && hasBatches() && !line().batch) _errBatchChoose();
    else return true;
    return false;
  }

  async function chooseBatch() {
    if (isPlaced(false) && (await _cfm("切换批次数据可能发生改变，确定切换吗？"))) toBatchChoose(place(), module);
  }
  async function chooseDate() {
    const isSure = isPlaced(false) && (await _cfm("切换生产日期数据可能发生改变，确定切换吗？"));
    if (isSure) toProductTimeChoose(place(), line().batch ?? "", module);
  }

  function setSerials(codes: readonly string[]) {
    line().serial = codes.join(",");
    setNums(codes.length);
  }
  /** false when no screen could open. */
  function chooseSerials(): boolean {
    if (!isPlaced(!!isEditor)) return false;
    const codes = codesOf(line());
    if (!codes.length) takeBack(SERIALS);
    else if (!handOver(SERIALS, codes)) return false;
    const { batch, uuid } = line();
    if (isInbound) return toSnCfg(uuid);
    const isAny = batch === EMPTY_BATCH && !isEditor;
    return toSnChoose(place(), { batch: isAny ? "" : batch, type, serial: codes.join(","), saleId, line: uuid });
  }
  async function scanSerial() {
    if (!isPlaced(true)) return;
    const found = (await _scan())?.trim();
    if (found && (await _cfm(`序列号：${found}`))) holdSaves(addSerial(found));
  }
  async function faultOfSerial(code: string): Promise<string | undefined> {
    if (codesOf(line()).includes(code)) return cfgUiFeedback.errSnAlreadyTips;
    if (isInbound) return undefined;
    const query = {
      ...place(),
      attr: itemOf(line()),
      batch: line().batch,
      code,
      type,
      ...(saleId && { sale_id: saleId }),
    };
    const { ok, message } = await postByToken("/serial/getInfo", query);
    return ok ? undefined : message;
  }
  /** The answer belongs to the line that it was asked for. */
  async function addSerial(code: string): Promise<boolean> {
    const asked = line();
    const fault = await faultOfSerial(code);
    if (fault !== undefined) _err(fault);
    else if (line() !== asked) _err(`序列号没有加入：${code}`);
    else setSerials([...codesOf(asked), code]);
    return fault === undefined && line() === asked;
  }

  /** Serial numbers lie in one batch: those of another leave the line, and their quantity with them. */
  function setBatch(batch: string, date = "") {
    Object.assign(line(), { batch, product_time_str: date });
    if (!isInbound && codesOf(line()).length) setSerials([]);
    onPicked();
  }
  function setDate(date: string, nums?: string | number) {
    line().product_time_str = date;
    onPicked(nums);
  }

  onShow(() => {
    if (!isAsking()) return;
    const batch = takeBack("batchCfgRet");
    if (typeof batch === "string") setBatch(batch);
    else if (batch) setBatch(batch.batch ?? "", batch.product_time_str);
    const date = takeBack("productTimeCfgRet");
    if (date) setDate(date.product_time_str ?? "", date.nums);
    const serials = takeBack(SERIALS);
    if (serials) setSerials(serials);
  });

  return { isInbound, chooseBatch, chooseDate, chooseSerials, scanSerial, setBatch, setDate };
}
