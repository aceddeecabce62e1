import type { BillLine } from "@contract/bills";
import { billModule } from "@contract/codes";
import { stack, whileHere } from "@/platform/screens";
import { accAdd, accMul } from "../../accCalc";
import { _errSnAlready, _errSnCfg, _errWareChoose } from "../../feedback";
import { _scan } from "../../scanner";
import { getStorageSync } from "../../storage";
import { decimalPrice, getChooseInfo, getGoodsByCode, type Named } from "../global";
import { personOf, type Bill } from "./bill";
import { canChange, isPlaced } from "./openers";
import { codesOf, fillTax, isSnCfg, newUuid, refreshTax } from "./lines";

type Value = string | number;

/** What the server knows of a scanned code. */
export interface GoodsByCode {
  method: "add" | "toSetSerial" | "toChoose";
  goods: {
    id: Value;
    name: string;
    img?: string;
    imgBig?: string;
    number?: string;
    spec?: string;
    location?: string;
    brandinfo?: { name: string } | null;
    is_package?: Value;
    quality_day?: Value;
  };
  attr?: Value;
  attrStr?: string;
  unit: Value;
  unitName: string;
  price: Value;
  discount?: Value;
  discountPrice?: Value;
  /** The serial number, where the code was one. */
  code?: string;
  roomInfo?: { batch?: string };
  wareInfo?: Named;
}

export interface ScanCartOptions {
  /** By which price rules know a new line; the bill's own unless told otherwise. */
  lineCode?: () => string;
  /** Returns ask for the prices of their own type of sale. */
  saleType?: () => string;
  /** Several goods match: opens the chooser with the code as its keyword. */
  choose: (code: string) => void;
}

const PAUSE = 500;

/** The first line of the same goods and unit; a code that names no attribute item fits each of them. */
const matches = (found: GoodsByCode) => (line: BillLine) =>
  String(line.goods) === String(found.goods.id) &&
  String(line.unit) === String(found.unit) &&
  (!found.attr || String(line.attr) === String(found.attr));

function newLine(found: GoodsByCode, warehouse: Named, changes: Partial<BillLine>): BillLine {
  const { goods, attr, attrStr, unit, unitName, price, discount = 100, discountPrice = price } = found;
  return {
    uuid: newUuid(),
    goods: goods.id,
    attr: attr || -1,
    attrId: attr,
    attrStr,
    name: goods.name,
    img: goods.img,
    imgBig: goods.imgBig ?? "",
    number: goods.number,
    spec: goods.spec,
    location: goods.location,
    brandName: goods.brandinfo?.name ?? "",
    unit,
    unitName,
    batch: "",
    price,
    discount,
    discountprice: discountPrice,
    nums: 1,
    total: discountPrice,
    serial: "",
    data: "",
    warehouse: warehouse.id,
    warehouseDis: warehouse.name,
    is_package: goods.is_package ?? 0,
    quality_day: goods.quality_day ?? "",
    ...changes,
  };
}

/** Puts scanned codes into a bill; each code is asked for once while the screen lives. */
export function useScanCart(bill: Bill, { lineCode = () => bill.curModule, saleType, choose }: ScanCartOptions) {
  const known = new Map<string, GoodsByCode>();
  /** Goods that arrive have neither a warehouse to lie in nor known serial numbers. */
  const arrives = () => billModule(lineCode())?.arrives;
  const query = () => ({
    type: getChooseInfo(lineCode()).chooseType,
    warehouse: bill.formData.warehouse!,
    person: personOf(bill),
    saleType: saleType?.() ?? "",
  });

  function setNums(line: BillLine, nums: number) {
    line.nums = nums;
    line.total = decimalPrice(accMul(nums, line.discountprice));
    refreshTax(bill.curModule, line);
  }
  const append = (line: BillLine) =>
    void (bill.chooseGoodsList = [...bill.chooseGoodsList, ...fillTax(bill.curModule, [line])]);

  function addGoods(found: GoodsByCode) {
    const line = bill.chooseGoodsList.find(matches(found));
    if (!line) {
      append(newLine(found, { id: bill.formData.warehouse!, name: bill.formDataDis.warehouse! }, {}));
    } else if (isSnCfg(line)) _errSnCfg();
    else setNums(line, accAdd(line.nums, 1));
  }

  function addSerial(found: GoodsByCode, code: string) {
    const { wareInfo, roomInfo } = found;
    const batch = roomInfo?.batch ?? "";
    const isSame = matches(found);
    const line = bill.chooseGoodsList.find(
      (each) => isSame(each) && String(each.warehouse) === String(wareInfo?.id) && (each.batch ?? "") === batch,
    );
    if (!line) {
      const { price } = found;
      append(newLine(found, wareInfo!, { batch, serial: code, discount: 100, discountprice: price, total: price }));
      return;
    }
    const codes = codesOf(line);
    if (codes.includes(code)) return _errSnAlready();
    line.serial = [...codes, code].join(",");
    setNums(line, codes.length + 1);
  }

  async function scanCodeMain(code: string, autoRescan: boolean) {
    if (!(await isPlaced(bill))) return;
    if (!arrives() && !bill.formData.warehouse) return _errWareChoose();
    const found = known.get(code) ?? (await getGoodsByCode<GoodsByCode>({ ...query(), code }));
    if (!found || !canChange(bill)) return;
    known.set(code, found);
    if (found.method === "toChoose") return void (stack.top() === bill.screen && choose(code));
    if (found.method === "add") addGoods(found);
    else if (found.method !== "toSetSerial" || arrives()) return;
    else addSerial(found, found.code ?? code);
    if (autoRescan && getStorageSync("scanOneByOne") === "true") whileHere(PAUSE, scanCode, bill.screen);
  }
  async function scanCode() {
    if (!(await isPlaced(bill))) return;
    if (!arrives() && !bill.formData.warehouse) return _errWareChoose();
    const code = await _scan();
    if (code) await scanCodeMain(code, true);
  }
  return { scanCode, scanCodeMain };
}
