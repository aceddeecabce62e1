import type { UnitEntry } from "@contract/replies/goods";
import type { Reference } from "@contract/replies/goods";
import type { BillLine } from "@contract/bills";
import { chooseTypes } from "@contract/codes";
import { computed, onBeforeMount, proxyRefs, reactive, ref, type ShallowUnwrapRef } from "vue";
import { priceLock, takesNegative } from "@/components/the-cart/cartLine";
import { cfgUiFeedback } from "@/config/feedback";
import { readAtShow, stack, useScreen } from "@/platform/screens";
import {
  _act,
  _cfm,
  askBeforeBack,
  _err,
  _errSnCfg,
  calcLgVal,
  calcSmVal,
  dealOf,
  getInfo,
  getReference,
  holdSaves,
  isDraftChanged,
  isCanTaxFunc,
  isCanZpRet,
  isHideLinePrice,
  isSnCfg,
  isZero,
  keepForm,
  navigateBack,
  nbWithP,
  useSave,
} from "@/trait";
import {
  attrKeyOf,
  captionOf,
  changeUnit,
  fillsUnit,
  getLineRules,
  hasDiscount,
  isGift,
  lineFigures,
  priceOfUnit,
  returnToUnit,
  setGift as setLineGift,
  sizeEntry,
  takePreset,
} from "@/trait/logic/goods";
import { useEditedStock } from "./editedStock";
import { useLineLookups } from "./lineLookups";
import { readOpening } from "./lineOpening";

type Amount = string | number;

function editorParts(given: BillLine) {
  const screen = useScreen();
  const opening = readOpening();
  const { code, chooseType, saleType, person, isPackdis, isCopy } = opening;
  const figures = lineFigures(code, "editor");
  const line = reactive(given);
  const isEdit = ref(false);
  const touch = () => {
    isEdit.value = true;
  };

  const isGiftShown = (!!getLineRules(code).gift || code === "ls") && isCanZpRet();
  if (isGiftShown) line.zp = isGift(line);
  const isPriceFixed = !!priceLock(code, opening.isPackdisSource);
  const isPriceLocked = computed(() => isPriceFixed || isGift(line));
  const isPriceHidden = readAtShow(() => isHideLinePrice(code));
  const isSigned = takesNegative(code);

  const lookups = useLineLookups(opening, line);
  const getFieldLabel = (name: string, usual: string) => captionOf(lookups.fields.value, name, usual);

  function setNums(nums: Amount) {
    if (nums === "") return;
    touch();
    figures.setNums(line, nums);
  }
  function countAgain() {
    if (isSnCfg(line)) figures.setNums(line, line.nums);
  }
  const units = () => line.multi_unit_info as readonly UnitEntry[] | null | undefined;
  /** The quantity in the goods' largest unit. */
  const numsF = computed(() => calcLgVal(line.nums, line.unit, units()));
  function setNumsF(nums: Amount) {
    if (nums !== "") setNums(calcSmVal(nums, line.unit, units()));
  }

  type Figure =
    | "setNums"
    | "setPrice"
    | "setDiscount"
    | "setDiscountprice"
    | "setAmount"
    | "setTaxPrice"
    | "setTaxRate"
    | "setTax";
  /** The unit whose price the line still has while that of its new one is asked for. */
  const pricedFor = ref<Pick<BillLine, "unit" | "unitName">>();
  function keepUnit() {
    pricedFor.value = undefined;
  }
  const percents: readonly Figure[] = ["setDiscount", "setTaxRate"];
  function setFigure(name: Figure, value: Amount) {
    touch();
    if (!percents.includes(name)) keepUnit();
    figures[name](line, value);
  }
  /** An amount below zero counts when its field is left. */
  const leaveAmount = (amount: number) => figures.setAmount(line, amount, true);
  /** One of the prices to go by. */
  function pickPrice(price: Amount) {
    touch();
    keepUnit();
    figures.pickPrice(line, price);
  }

  /** Nothing was paid for a gift that comes back, so nothing is given back for it unless a price is typed. */
  const isReturned =
    line.origin === "taken" && (chooseType === chooseTypes.reSale || chooseType === chooseTypes.rePurchase);
  function setGift(isOn: boolean) {
    touch();
    if (isOn || line.beforeGift || isReturned) setLineGift(figures, line, isOn);
    else holdSaves(sellGift(), screen);
  }
  /** It was a gift from the beginning: it costs what goods do that are newly chosen. Without an answer it stays one. */
  async function sellGift(): Promise<boolean> {
    const { unit } = line;
    const found = await askPrices("获取中", "价格获取失败，仍为赠品");
    if (!isGift(line)) return true;
    if (!found) return false;
    if (line.unit !== unit) return sellGift();
    line.discount = 100;
    const hasPrice = takePrice(found);
    setLineGift(figures, line, false);
    return hasPrice;
  }

  const { uuid: _, ...openedFor } = line; // a copy has a new one each time
  keepForm({ line, isEdit, pricedFor }, openedFor);
  // The answer went with the page.
  onBeforeMount(() => {
    if (pricedFor.value) holdSaves(followUnit(), screen);
  });

  const sizes = sizeEntry(() => lookups.fields.value, {
    setNums: (_, nums) => setNums(nums),
    setPrice: (_, price) => setFigure("setPrice", price),
  });

  function askPrices(loading?: string, errText?: string) {
    const { goods: id, unit = "", warehouse } = line;
    const query = { type: chooseType, saleType, id, attr: attrKeyOf(line), warehouse, person, unit };
    return getReference(isPackdis ? { ...query, isPackdis: 1 } : query, loading, errText);
  }
  /** false where there is none: the line keeps the price that it has. */
  function takePrice({ list, simple }: Reference): boolean {
    const start = priceOfUnit({ chooseType, saleType }, simple);
    if (list.length) takePreset(figures, line, start, dealOf(code, saleType, person));
    else _err("暂无参考价");
    return list.length > 0;
  }
  async function findPrices(): Promise<Reference["list"] | undefined> {
    const { unit } = line;
    const found = await askPrices();
    if (line.unit !== unit) return undefined;
    if (found && !found.list.length) _err("暂无参考价");
    return found?.list.length ? found.list : undefined;
  }

  async function chooseUnit() {
    const query = { id: line.goods };
    const reply = await getInfo("/goods/getMultiInfo", query, { loading: true });
    if (!reply || stack.top() !== screen) return;
    const choice = reply.info.multi_unit_info;
    if (!reply.info.open_multi_unit || !choice.length) {
      return _err("当前商品未开启多单位或未配置多单位信息");
    }
    const names = choice.map(({ name }) => name);
    const picked = await _act(names, choice);
    if (!picked) return;
    if (!fillsUnit(line, picked.value.id)) return _errSnCfg();
    touch();
    const former = pricedFor.value ?? { unit: line.unit, unitName: line.unitName };
    const next = { unit: picked.value.id, unitName: picked.value.name };
    if (changeUnit(figures, line, next, !pricedFor.value)) return keepUnit();
    pricedFor.value = former;
    countAgain();
    holdSaves(followUnit(), screen);
  }
  /** The unit that was asked about last. */
  let askedUnit: BillLine["unit"];
  /** Without an answer the former unit stands again, with its price. What was typed for the new one meanwhile stays. */
  async function followUnit(): Promise<boolean> {
    const { unit } = line;
    askedUnit = unit;
    const found = await askPrices("切换中", "价格获取失败，单位没有切换");
    const former = pricedFor.value;
    if (!former) return true;
    if (line.unit !== unit) return line.unit === askedUnit || followUnit(); // numbered pieces have left their carton
    keepUnit();
    if (found) return takePrice(found);
    const { discount } = line;
    returnToUnit(figures, line, former);
    if (line.discount !== discount) figures.setDiscount(line, discount);
    return false;
  }

  let isLeaving = false;
  function leave(key?: "cartDel" | "cartEditDataRet" | "cartCopyDataRet") {
    if (isLeaving) return;
    isLeaving = true;
    if (key) nbWithP(key, { ...line, nums_f: numsF.value });
    else navigateBack();
  }
  async function remove(): Promise<boolean> {
    const sure = await _cfm("确定要删除该商品吗？");
    if (sure) leave(isCopy ? undefined : "cartDel");
    return sure;
  }
  function finish() {
    if (isCopy) return leave("cartCopyDataRet");
    // A stored line that was only looked at is as it was. A new one takes what the editor has filled in.
    const isChanged = !line.classId || isEdit.value || isDraftChanged(screen);
    leave(isChanged ? "cartEditDataRet" : undefined);
  }
  const { saving: isConfirming, once } = useSave(cfgUiFeedback.backCfmContent);
  const confirm = () =>
    once(async () => {
      if (!isZero(line.nums)) finish();
      else if (!(await remove())) setNums(1);
      return isLeaving;
    });
  askBeforeBack(() => isEdit.value);

  return {
    ...opening,
    ...lookups,
    line,
    isGiftShown,
    isPriceLocked,
    isPriceHidden,
    isSigned,
    isTaxShown: isCanTaxFunc(code),
    isDiscountShown: hasDiscount(code),
    numberMin: isSigned ? -900000 : 0,
    stock: proxyRefs(useEditedStock(opening, line, { setNums, touch })),
    getFieldLabel,
    setNums,
    numsF,
    setNumsF,
    setFigure,
    leaveAmount,
    pickPrice,
    setGift,
    sizes,
    findPrices,
    chooseUnit,
    remove,
    confirm,
    isConfirming,
  };
}

export type LineEditor = ShallowUnwrapRef<ReturnType<typeof editorParts>>;

/** One line of a bill on a screen of its own; the bill gets it back when it is confirmed. */
export const useLineEditor = (line: BillLine): LineEditor => proxyRefs(editorParts(line));
