import type { BillLine } from "@contract/bills";
import { computed, proxyRefs, reactive, ref, type ShallowUnwrapRef } from "vue";
import { priceLock, takesNegative } from "@/components/the-cart/cartLine";
import { onBack, readAtShow } from "@/platform/screens";
import {
  _act,
  _cfm,
  _cfmBack,
  _err,
  calcLgVal,
  calcSmVal,
  getInfo,
  getReference,
  isCanTaxFunc,
  isCanZpRet,
  isHideLinePrice,
  isZero,
  navigateBack,
  nbWithP,
  type Reference,
  type UnitEntry,
} from "@/trait";
import {
  attrKeyOf,
  captionOf,
  figureOfSizes,
  getLineRules,
  hasDiscount,
  lineFigures,
  numsOfGarments,
  priceOfUnit,
} from "@/trait/logic/goods";
import { useEditedStock } from "./editedStock";
import { useLineLookups } from "./lineLookups";
import { readOpening } from "./lineOpening";

type Amount = string | number;

function editorParts(given: BillLine) {
  const opening = readOpening();
  const { code, chooseType, saleType, person, isPackdis, isCopy } = opening;
  const figures = lineFigures(code, "editor");
  const line = reactive(given);
  const isEdit = ref(false);
  const touch = () => void (isEdit.value = true);

  const isGiftShown = (!!getLineRules(code).gift || code === "ls") && isCanZpRet();
  if (isGiftShown) line.zp = Number(line.zp) === 1;
  const isPriceFixed = !!priceLock(code, opening.isPackdisSource);
  const isPriceLocked = computed(() => isPriceFixed || Number(line.zp) === 1);
  const isPriceHidden = readAtShow(() => isHideLinePrice(code));
  const isSigned = takesNegative(code);

  const lookups = useLineLookups(opening, line);
  const getFieldLabel = (name: string, usual: string) => captionOf(lookups.fields.value, name, usual);

  function setNums(nums: Amount) {
    if (nums === "") return;
    touch();
    figures.setNums(line, nums);
  }
  const units = () => line.multi_unit_info as readonly UnitEntry[] | null | undefined;
  /** The quantity in the goods' largest unit. */
  const numsF = computed(() => calcLgVal(line.nums, line.unit, units()));
  const setNumsF = (nums: Amount) => nums !== "" && setNums(calcSmVal(nums, line.unit, units()));

  function setPrice(price: Amount) {
    touch();
    figures.setPrice(line, price);
  }
  /** The amount counts when its field is left, even untouched: it then is the price, and no discount remains. */
  function leaveAmount(typed: string) {
    const amount = Number.parseFloat(typed);
    if (!isPriceLocked.value) figures.setAmount(line, Number.isNaN(amount) ? line.total : amount, true);
  }

  let priceBeforeGift: Amount | undefined;
  function setGift(isGift: boolean) {
    if (isGift) {
      priceBeforeGift = line.price;
      setPrice(0);
    } else if (priceBeforeGift !== undefined) setPrice(priceBeforeGift);
    line.zp = isGift;
    touch();
  }

  function setSize(name: string, value: number) {
    line[name] = value;
    touch();
    const figure = figureOfSizes(lookups.fields.value, line);
    if (!figure) return;
    if ("nums" in figure) setNums(figure.nums);
    else setPrice(figure.price);
  }
  function setGarmentSize(name: string, value: number) {
    line[name] = value;
    setNums(numsOfGarments(line));
  }

  function askPrices(loading?: string) {
    const { goods: id, unit = "", warehouse } = line;
    const query = { type: chooseType, saleType, id, attr: attrKeyOf(line), warehouse, person, unit };
    return getReference({ ...query, ...(isPackdis && { isPackdis: 1 as const }) }, loading);
  }
  async function findPrices(): Promise<Reference["list"] | undefined> {
    const found = await askPrices();
    if (found && !found.list.length) _err("暂无参考价");
    return found?.list.length ? found.list : undefined;
  }

  async function chooseUnit() {
    const query = { id: line.goods };
    const reply = await getInfo<Partial<BillLine>>("/goods/getMultiInfo", query, { loading: true });
    if (!reply) return;
    const choice = (reply.info.multi_unit_info ?? []) as { id: Amount; name: string }[];
    if (!Number(reply.info.open_multi_unit) || !choice.length) {
      return _err("当前商品未开启多单位或未配置多单位信息");
    }
    const names = choice.map(({ name }) => name);
    const picked = await _act(names, choice);
    if (!picked) return;
    Object.assign(line, { unit: picked.value.id, unitName: picked.value.name });
    touch();
    const found = await askPrices("切换中");
    if (!found || line.unit !== picked.value.id) return;
    if (!found.list.length) return _err("暂无参考价");
    const price = priceOfUnit({ chooseType, saleType }, found.simple);
    // A gift stays one: the new price counts once it is none any more.
    if (Number(line.zp) === 1) priceBeforeGift = price;
    else setPrice(price);
  }

  let isLeaving = false;
  function leave(key?: string) {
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
  async function confirm() {
    if (!isZero(line.nums)) leave(isCopy ? "cartCopyDataRet" : "cartEditDataRet");
    else if (!(await remove())) setNums(1);
  }
  onBack(() => {
    if (isEdit.value) void _cfmBack(true);
    return isEdit.value;
  });

  return {
    ...opening,
    ...lookups,
    line,
    figures,
    touch,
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
    setPrice,
    leaveAmount,
    setGift,
    setSize,
    setGarmentSize,
    findPrices,
    chooseUnit,
    remove,
    confirm,
    back: () => _cfmBack(isEdit.value),
  };
}

export type LineEditor = ShallowUnwrapRef<ReturnType<typeof editorParts>>;

/** One line of a bill on a screen of its own; the bill gets it back when it is confirmed. */
export const useLineEditor = (line: BillLine): LineEditor => proxyRefs(editorParts(line));
