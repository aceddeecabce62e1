import { billFacts, type BillLine } from "@contract/bills";
import { billModule } from "@contract/codes";
import type { Replies } from "@contract/replies";
import type { ScannedGoods } from "@contract/replies/goods";
import { accAdd } from "../../accCalc";
import { _err, _errSnAlready, _errSnCfg, _errWareChoose } from "../../feedback";
import { getChooseInfo, getGoodsByCode, type Named } from "../global";
import { isGift } from "../goods/cost";
import { lineFigures } from "../goods/figures";
import { takePreset } from "../goods/gift";
import { attrKeyOf } from "../goods/row";
import { personOf, type Bill } from "./bill";
import type { Cart } from "./cart";
import { codesOf, followNums, isSnCfg, newUuid } from "./lines";
import { transferFault } from "./openers";
import { dealOf } from "./preset";
import { useScanning, type Taken } from "./scanning";

/** `deal` is for whom the code was asked. */
type Answer = Replies["/goods/getByCode"] & { deal: string };
type Found = ScannedGoods & Answer;

interface ScanCartOptions {
  /** Where the goods go, on a bill with two; it has its own memory of codes. */
  cart?: Cart;
  /** By which price rules know a new line; the cart's own unless told otherwise. */
  lineCode?: () => string;
  /** Returns ask for the prices of their own type of sale. */
  saleType?: () => string;
  /** Several goods match: opens the chooser with the code as its keyword. */
  choose: (code: string) => void;
}

/**
 * The first line of the same goods and unit, unless it is given away; a code that names no attribute item fits each of
 * them.
 */
const matches = (found: ScannedGoods) => (line: BillLine) =>
  !isGift(line) &&
  String(line.goods) === String(found.goods.id) &&
  String(line.unit) === String(found.unit) &&
  (!found.attr || String(attrKeyOf(line)) === String(found.attr));

function newLine(code: string, found: Found, warehouse: Named, changes: Partial<BillLine> = {}): BillLine {
  const { goods, attr, attrStr, unit, unitName, price, discount = 100 } = found;
  const line: BillLine = {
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
    open_multi_unit: goods.open_multi_unit,
    multi_unit_info: goods.multi_unit_info,
    batch: "",
    price: 0,
    discount: 100,
    discountprice: 0,
    nums: 1,
    total: 0,
    serial: "",
    data: "",
    warehouse: warehouse.id,
    warehouseDis: warehouse.name,
    is_package: goods.is_package ?? 0,
    quality_day: goods.quality_day ?? "",
    ...changes,
  };
  // As if it had been chosen.
  takePreset(lineFigures(code, "cart"), line, { price, discount }, found.deal);
  return line;
}

/** Puts scanned codes into a bill; each code is asked for once for each partner and type of sale. */
export function useScanCart(bill: Bill, { cart = bill, saleType, choose, ...options }: ScanCartOptions) {
  const { isPackdisSource, warehouseField } = cart;
  const lineCode = options.lineCode ?? (() => cart.curModule);
  const known = new Map<string, Answer>();
  /** Goods that arrive have neither a warehouse to lie in nor known serial numbers. */
  const arrives = () => billModule(lineCode())?.arrives;
  const query = () => ({
    type: billModule(lineCode())?.scanType ?? getChooseInfo(lineCode()).chooseType,
    warehouse: bill.formData[warehouseField]!,
    person: personOf(bill),
    saleType: saleType?.() ?? "",
    ...(isPackdisSource && { isPackdis: 1 as const }),
    ...(bill.saleId && { sale_id: bill.saleId }),
  });

  function mayScan(): boolean {
    const isNowhere = !arrives() && !bill.formData[warehouseField];
    const fault = transferFault(bill);
    if (isNowhere && isPackdisSource) _err("请先选择原商品仓库");
    else if (isNowhere) _errWareChoose();
    else if (fault) _err(fault);
    else return true;
    return false;
  }
  async function find(code: string) {
    const deal = dealOf(lineCode(), saleType?.() ?? "", personOf(bill));
    const key = `${deal}/${code}`;
    const before = known.get(key);
    if (before) return before;
    const found = await getGoodsByCode({ ...query(), code });
    if (!found) return undefined;
    const answer = { ...found, deal };
    known.set(key, answer);
    return answer;
  }

  function setNums(line: BillLine, nums: number) {
    line.nums = nums;
    followNums(cart.curModule, line);
  }
  const append = (found: Found, warehouse: Named, changes?: Partial<BillLine>) => {
    cart.chooseGoodsList = [...cart.chooseGoodsList, newLine(cart.curModule, found, warehouse, changes)];
  };

  function addGoods(found: Found): Taken {
    const line = cart.chooseGoodsList.find(matches(found));
    if (!line) {
      append(found, { id: bill.formData[warehouseField]!, name: bill.formDataDis[warehouseField]! });
    } else if (isSnCfg(line)) {
      _errSnCfg();
      return "refused";
    } else setNums(line, accAdd(line.nums, 1));
    return "added";
  }

  function addSerial(found: Found, code: string): Taken {
    const { wareInfo, roomInfo } = found;
    if (billFacts(bill.kind).isTransfer && String(wareInfo?.id) === String(bill.formData.towarehouse)) {
      _err(`串码【${code}】已在入库仓库【${wareInfo?.name}】`);
      return "refused";
    }
    const batch = roomInfo?.batch ?? "";
    const isSame = matches(found);
    const line = cart.chooseGoodsList.find(
      (each) => isSame(each) && String(each.warehouse) === String(wareInfo?.id) && (each.batch ?? "") === batch,
    );
    if (!line) {
      append(found, wareInfo!, { batch, serial: code });
      return "added";
    }
    const codes = codesOf(line);
    if (codes.includes(code)) {
      _errSnAlready();
      return "refused";
    }
    line.serial = [...codes, code].join(",");
    setNums(line, codes.length + 1);
    return "added";
  }

  return useScanning<Answer>(bill, warehouseField, {
    mayScan,
    find,
    take(found, code) {
      if (found.method === "add") return addGoods(found);
      if (found.method === "toSetSerial" && !arrives()) return addSerial(found, found.code ?? code);
      if (found.method === "toChoose") choose(code);
      else _err("没有加入：此单据请扫商品条码");
      return "elsewhere";
    },
  });
}
