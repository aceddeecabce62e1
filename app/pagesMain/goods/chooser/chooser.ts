import { chooseTypes } from "@contract/codes";
import type { GoodsRow } from "@contract/replies/goods";
import type { BillLine } from "@contract/bills";
import { computed, markRaw, proxyRefs, reactive, ref, shallowRef, type ShallowUnwrapRef } from "vue";
import { takesNegative } from "@/components/the-cart/cartLine";
import { onShow, readAtShow, stack, useQuery, useScreen } from "@/platform/screens";
import {
  _err,
  dealOf,
  getChooseInfo,
  getInfo,
  allAnswered,
  getReference,
  hasPresetPrice,
  initPageType,
  isCanTaxFunc,
  isHideLinePrice,
  isOpenBSnByCache,
  isZero,
  moduleSubs,
  nbWithP,
  openedFor,
  takeBack,
} from "@/trait";
import {
  addChoice,
  chosenNums,
  findChoice,
  getBtnType,
  getLineRules,
  getRet,
  getSigAttr,
  hasDiscount,
  paidCost,
  lineFigures,
  newLine,
  priceOfReference,
  priceOfRow,
  removeChoice,
  shownLineFields,
  takePreset,
  totalsOf,
  unpricedOf,
  type Choice,
  type FindPrice,
  type LineFieldsCfg,
  type Selection,
  type StartPrice,
} from "@/trait/logic/goods";

/** What the bill told about itself when it opened the chooser. */
function readOpening() {
  const query = useQuery();
  const isChoosing = initPageType(query) === "choose";
  const code = isChoosing ? (query.chooseModule ?? "") : "";
  return {
    isChoosing,
    code,
    ...getChooseInfo(code),
    saleType: query.saleType ?? "",
    person: query.person ?? "",
    saleId: query.saleId ?? "",
    warehouse: query.warehouse ?? "",
    warehouseDis: query.warehouseDis ?? "",
    keyword: query.keyword ?? "",
    needChooseWare: Number(query.needChooseWare ?? 1) === 1,
    isPackdisSource: openedFor(),
  };
}

function chooserParts() {
  const opening = readOpening();
  const { isChoosing, code, chooseType, saleType, person } = opening;
  const isPackdis = !!opening.isPackdisSource;
  const isCanF = takesNegative(code);
  const figures = lineFigures(code, "drawer");
  const deal = dealOf(code, saleType, person);

  const selection = reactive<Selection>([]);
  const lines = computed(() => getRet(selection, isCanF));
  const nums = computed(() => chosenNums(selection));
  const totals = computed(() => totalsOf(code, lines.value));
  /** Goods whose row shows a number box in place of the plus. */
  const directAddArr = reactive(new Set<string>());
  /** Questions for prices that are on their way. */
  const asked = new Map<FindPrice, Promise<void>>();

  const company = readAtShow(isOpenBSnByCache);
  const isPriceHidden = readAtShow(() => isHideLinePrice(code));
  const isShowTax = readAtShow(() => isCanTaxFunc(code));
  const isShowDiscount = readAtShow(() => hasDiscount(code));

  const fields = shallowRef<LineFieldsCfg>({});
  const isNumsFOpen = ref(false);
  async function initExtConfig() {
    const module = code;
    const status = getInfo("/len_w/getStatus", {
      classId: "",
      infoId: "",
      module,
      moduleSub: moduleSubs[opening.isPackdisSource],
    });
    const owner = isPackdis ? undefined : getLineRules(code).ownFields;
    const own = owner && getInfo(`/${owner}/getDataStatus`, { classId: "", infoId: "" });
    const add = (more: LineFieldsCfg | undefined) => {
      fields.value = { ...fields.value, ...more };
    };
    add((await status)?.info);
    const found = (await own)?.info;
    if (found) add({ dataHas: found.has, dataList: found.list });
  }
  async function isMainFieldOpen() {
    const reply = await getInfo("/sale/isMainFieldOpen", { type: code, field: "nums_f" });
    if (reply) isNumsFOpen.value = reply.info.flag === 1;
  }
  if (isChoosing) {
    void initExtConfig();
    void isMainFieldOpen();
  }

  const extra = computed(() => {
    const { sizes, garmentSizes, own } = shownLineFields(fields.value);
    return isShowTax.value || [sizes, garmentSizes, own].some(({ length }) => length);
  });
  const buttonOf = (row: GoodsRow) =>
    getBtnType(row, { code, hasWarehouse: !!opening.warehouse, hasExtra: extra.value, ...company.value });

  /** The goods' line, made when it is first touched. */
  function choiceOf(row: GoodsRow): Choice {
    const found = findChoice(selection, row.id);
    if (found) return found;
    const { warehouse, warehouseDis } = opening;
    const line = newLine(row, { code, warehouse, warehouseDis, fields: fields.value });
    addChoice(selection, markRaw(row), { id: "", line, lastPriceDay: "", isPriceTyped: false });
    return findChoice(selection, row.id)!;
  }

  /** Gives a line its price once it is known, unless another unit or price has been chosen meanwhile. */
  function startPrice(choice: Choice, find: FindPrice): Promise<void> {
    choice.findPrice = find;
    choice.start = undefined; // it may have been that of another unit
    async function ask() {
      const start = await find();
      asked.delete(find);
      if (!start || choice.findPrice !== find) return;
      choice.findPrice = undefined;
      choice.start = start;
      if (choice.isPriceTyped) return;
      choice.lastPriceDay = start.lastPriceDay ?? "";
      takePreset(figures, choice.line, start, deal);
    }
    const search = ask();
    asked.set(find, search);
    return search;
  }

  async function directPrice(row: GoodsRow): Promise<StartPrice | undefined> {
    if (chooseType === chooseTypes.retail) return priceOfRow(row);
    const { warehouse } = opening;
    const query = { type: chooseType, saleType, id: row.id, attr: getSigAttr(row), warehouse, person, unit: row.unit };
    const reply = await getReference({ ...query, ...(isPackdis && { isPackdis: 1 as const }) }, false);
    return reply && priceOfReference({ chooseType, saleType }, reply, row);
  }

  function directNumsChange(row: GoodsRow, count: number) {
    const isNew = !findChoice(selection, row.id);
    const choice = choiceOf(row);
    figures.setNums(choice.line, count);
    if (isNew) void startPrice(choice, () => directPrice(row));
  }

  function directAdd(row: GoodsRow) {
    directAddArr.add(String(row.id));
    directNumsChange(row, 1);
  }

  const findLine = (uuid: string) => selection.flatMap(({ choices }) => choices).find(({ line }) => line.uuid === uuid);
  const removeLine = ({ uuid }: BillLine) => removeChoice(selection, uuid);
  /** The price was set by hand: one that arrives late keeps away. */
  function keepPrice({ uuid }: BillLine) {
    const choice = findLine(uuid);
    if (choice) choice.isPriceTyped = true;
  }

  /** After an entry: a late price keeps away from another one, but not from a quantity or a discount. */
  function notePrice(choice: Choice) {
    choice.isPriceTyped ||= !hasPresetPrice(paidCost(choice.line));
  }

  onShow(() => {
    const edited = takeBack("cartEditDataRet");
    const choice = edited && findLine(edited.uuid);
    if (choice) {
      const isOtherUnit = edited.unit !== choice.line.unit;
      if (isOtherUnit) choice.lastPriceDay = ""; // that was the day of the former one
      const cleared = { whole: undefined, preset: undefined, beforeGift: undefined }; // the way back drops what is empty
      Object.assign(choice.line, cleared, edited);
      choice.isPriceTyped ||= isOtherUnit;
      notePrice(choice);
      // Its price came while it was edited without one.
      if (!choice.isPriceTyped && choice.start && isZero(edited.price))
        takePreset(figures, choice.line, choice.start, deal);
    }
    const deleted = takeBack("cartDel");
    if (deleted) removeLine(deleted);
  });

  const screen = useScreen();
  let isLeaving = false;
  /** 下一步 was tapped, and some answer is still missing. */
  const isPricing = ref(false);
  async function confirmChoose() {
    if (!totals.value.totalType) return _err("请先选择商品");
    if (isLeaving) return;
    isLeaving = true;
    const unpriced = unpricedOf(selection, isCanF);
    isPricing.value = true;
    await Promise.all(unpriced.map((choice) => asked.get(choice.findPrice!) ?? startPrice(choice, choice.findPrice!)));
    const isWhole = await allAnswered(screen);
    isPricing.value = false;
    // Why a price could not be had has just been told: the next tap asks again, or the person types it.
    isLeaving = isWhole && !unpricedOf(selection, isCanF).length;
    if (isLeaving && stack.top() === screen) nbWithP("goodsChooseRet", lines.value);
  }

  return {
    ...opening,
    isPackdis,
    isCanF,
    numberMin: isCanF ? -900000 : 0,
    figures,
    fields,
    isNumsFOpen,
    company,
    isPriceHidden,
    isShowTax,
    isShowDiscount,
    selection,
    lines,
    totals,
    directAddArr,
    numsOf: ({ id }: GoodsRow) => nums.value.get(String(id)) ?? 0,
    buttonOf,
    choiceOf,
    startPrice,
    directAdd,
    directNumsChange,
    findLine,
    removeLine,
    keepPrice,
    notePrice,
    isPricing,
    confirmChoose,
  };
}

export type Chooser = ShallowUnwrapRef<ReturnType<typeof chooserParts>>;

/** Everything that is picked while the chooser is open, and what the bill lets be picked. */
export const useChooser = (): Chooser => proxyRefs(chooserParts());
