/*
 * Runs the drawer for a single line of the chooser. `open` takes the line from the chooser, or has
 * it made there, and asks for a price where one is needed; later entries go through `figures`
 * straight into that line, so closing has nothing to save. Beside the line, the drawer holds a
 * typed amount, which other changes of figures, unit or warehouse discard. Units come from a
 * picker within the flow, while a warehouse comes back from another page and is taken up in
 * `onShow`.
 */
import type { AllReference, GoodsRow } from "@contract/replies/goods";
import { computed, markRaw, proxyRefs, ref, shallowRef, type ShallowUnwrapRef } from "vue";
import { priceLock } from "@/components/the-cart/cartLine";
import { onBack, onShow } from "@/platform/screens";
import {
  _cfm,
  _err,
  _errSnCfg,
  _errWareChoose,
  amountOf,
  isZero,
  keepForm,
  moveLines,
  toWarehouseChoose,
  takeBack,
} from "@/trait";
import {
  captionOf,
  fillsUnit,
  isSameJh,
  priceOfAllReference,
  setGift,
  shownLineFields,
  sizeEntry,
  type Choice,
} from "@/trait/logic/goods";
import type { Chooser } from "../chooser/chooser";
import { askPrices, countIn, findPrices, pickUnit } from "./drawerLookups";
import { useLineStock } from "../line/lineStock";

type Amount = string | number;

function drawerParts(chooser: Chooser) {
  const { code, chooseType, saleType, figures, warehouseTips } = chooser;
  const isInbound = isSameJh(code);
  const isOpen = ref(false);
  const row = shallowRef<GoodsRow>();
  const choice = shallowRef<Choice>();
  // Readable only after the first `open`; closing leaves the last line in place.
  const line = computed(() => choice.value!.line);
  // `fields` is read through `chooser` each time, since it is replaced as settings arrive; a
  // destructured copy would stay at the first value.
  const shown = computed(() => shownLineFields(chooser.fields));
  /** Goods leave a warehouse: without one there is neither stock nor price to speak of. */
  const lacksWarehouse = computed(() => !isInbound && !line.value.warehouseDis);
  const isPriceLocked = computed(() => !!priceLock(code, chooser.isPackdisSource) || !!line.value.zp);

  /** Prices of the goods in its present unit, shown in the head. */
  const reference = shallowRef<AllReference>();
  async function updatePrice() {
    const asked = choice.value!;
    const { unit } = asked.line;
    reference.value = undefined;
    await chooser.startPrice(asked, async () => {
      const reply = await askPrices(chooser, asked.line);
      // A slow answer must not show in the head once another line or unit is in view. The price is
      // returned all the same, as `startPrice` judges for itself whether it still applies.
      if (choice.value === asked && asked.line.unit === unit) reference.value = reply;
      return reply && priceOfAllReference({ chooseType, saleType }, reply);
    });
  }

  function open(goods: GoodsRow) {
    row.value = goods;
    choice.value = chooser.choiceOf(goods);
    typedMoney.value = undefined;
    reference.value = undefined;
    const { price, unit } = line.value;
    // A line at price 12 in the goods' own unit asks nothing. One in another unit does, and so
    // does one at price 0, unless that 0 was typed.
    if (unit !== goods.unit || (isZero(price) && !choice.value.isPriceTyped)) void updatePrice();
    void stock.updateStock();
    isOpen.value = true;
  }

  /** What is wrong with the line, in the order in which it is told. */
  function faultOf(isDone: boolean): string | undefined {
    const { nums, price, discountprice, warehouseDis } = line.value;
    if (isDone && isZero(nums)) return "请先设置数量";
    if (Number(nums) < 0 && !chooser.isCanF) return "数量必须是正数";
    if (Number(price) < 0) return "价格必须是正数";
    if (Number(discountprice) < 0) return "折后单价必须是正数";
    // Only a positive quantity needs a warehouse: 3 without one keeps the drawer open, while 0 on
    // Back, or -2 where negatives are allowed, lets it close.
    return Number(nums) > 0 && !warehouseDis ? `请先选择${warehouseTips}` : undefined;
  }
  function close(isDone = false) {
    const fault = faultOf(isDone);
    if (fault) _err(fault);
    else isOpen.value = false;
  }
  // Returns true whenever the drawer was open, even if a fault has just kept it open.
  onBack(() => {
    if (!isOpen.value) return false;
    close();
    return true;
  });

  /** The amount stays as it was typed, also where no price makes it up exactly. */
  const typedMoney = ref<Amount>();
  // `??` lets a typed 0 stand; only undefined falls back to the computed amount.
  const money = computed(() => typedMoney.value ?? amountOf(line.value, false));

  function setNums(nums: Amount) {
    typedMoney.value = undefined;
    // An emptied box counts as 0.
    figures.setNums(line.value, nums === "" ? 0 : nums);
    chooser.directAddArr.add(String(line.value.goods));
  }
  const stock = proxyRefs(useLineStock(chooser, { isOpen, row, line, setNums }));

  function setFigure(name: "setPrice" | "setDiscount" | "setDiscountprice" | "setTaxPrice", value: Amount) {
    typedMoney.value = undefined;
    figures[name](line.value, value);
    chooser.notePrice(choice.value!);
  }
  /** One of the prices to go by. */
  function pickPrice(price: Amount) {
    typedMoney.value = undefined;
    // Marked outright, unlike in `setFigure`, where `notePrice` decides from the line's cost: a
    // picked price must not give way to a late one.
    choice.value!.isPriceTyped = true;
    figures.pickPrice(line.value, price);
  }
  function setMoney(value: number, isLeft = false) {
    // Read before `setAmount`, so that a line which gains its quantity there can be told from one
    // that had it.
    const before = line.value.nums;
    figures.setAmount(line.value, value, isLeft);
    // The typed amount is not kept without a quantity, nor when it is negative and `isLeft` is
    // false: after -5 the box shows what the line itself comes to.
    if (isZero(line.value.nums) || (value < 0 && !isLeft)) return;
    typedMoney.value = value;
    choice.value!.isPriceTyped = true;
    if (isZero(before)) chooser.directAddArr.add(String(line.value.goods));
  }

  // The line argument is ignored, as this drawer has just one; going through the local setters
  // also drops the typed amount.
  const sizes = sizeEntry(() => chooser.fields, {
    setNums: (_, nums) => setNums(nums),
    setPrice: (_, price) => setFigure("setPrice", price),
  });

  async function chooseUnit() {
    const picked = await pickUnit(row.value!);
    if (!picked || picked.id === line.value.unit) return;
    // Checked before anything changes, so a refused unit leaves the line untouched.
    if (!fillsUnit(line.value, picked.id)) return _errSnCfg();
    countIn(figures, choice.value!, picked);
    typedMoney.value = undefined;
    // Comes after `countIn`, because `updatePrice` notes the line's unit as it starts. Its new
    // question also makes `startPrice` drop an answer still due for the former unit.
    void updatePrice();
  }

  async function chooseWarehouse() {
    // Asks first only where an outgoing line would lose the warehouse it already has.
    const isSafe = isInbound || !line.value.warehouseDis;
    if (isSafe || (await _cfm("切换仓库数据可能发生改变，确定切换吗？"))) toWarehouseChoose(line.value.goods);
  }
  onShow(() => {
    // `isOpen` is tested first, so a closed drawer does not take an answer meant for another one
    // that uses the same key.
    const picked = isOpen.value && takeBack("warehouseChooseRet");
    if (!picked) return;
    typedMoney.value = undefined;
    moveLines(code, [line.value], picked);
    void stock.updateStock();
  });

  // The screen's draft reads `goods` when the page is put away, and assigns it after a reload: so the drawer reopens.
  const opened = {
    get goods() {
      return isOpen.value ? row.value : undefined;
    },
    set goods(kept) {
      if (kept) open(markRaw(kept));
    },
  };
  // Stands below `typedMoney` and `stock`, since assigning `goods` runs `open`, which uses both.
  keepForm({ drawer: opened });

  const getFieldLabel = (name: string, usual: string) => captionOf(chooser.fields, name, usual);

  return {
    chooser,
    isInbound,
    isOpen,
    row,
    choice,
    line,
    shown,
    lacksWarehouse,
    isPriceLocked,
    stock,
    reference,
    money,
    open,
    close,
    tellWarehouse() {
      if (lacksWarehouse.value) _errWareChoose();
    },
    setNums,
    setFigure,
    pickPrice,
    setMoney,
    setGift(isGift: boolean) {
      typedMoney.value = undefined;
      setGift(figures, line.value, isGift);
    },
    sizes,
    chooseUnit,
    chooseWarehouse,
    // Passes a function, so the line is looked up when needed and not fixed at the call.
    findPrices: () => findPrices(chooser, () => line.value),
    getFieldLabel,
  };
}

export type Drawer = ShallowUnwrapRef<ReturnType<typeof drawerParts>>;

/** The drawer in which one line is set up; every change is in the selection at once. */
export const useDrawer = (chooser: Chooser): Drawer => proxyRefs(drawerParts(chooser));
