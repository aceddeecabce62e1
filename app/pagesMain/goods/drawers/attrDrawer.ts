import type { AllReference, GoodsRow } from "@contract/replies/goods";
import type { BillLine } from "@contract/bills";
import { computed, markRaw, proxyRefs, ref, shallowRef, type ShallowUnwrapRef } from "vue";
import { priceLock } from "@/components/the-cart/cartLine";
import { onBack, onShow } from "@/platform/screens";
import {
  _cfm,
  _err,
  _errSnCfg,
  _errWareChoose,
  accAdd,
  isSnCfg,
  isZero,
  keepForm,
  moveLines,
  toWarehouseChoose,
  takeBack,
} from "@/trait";
import {
  addChoice,
  captionOf,
  fillsUnit,
  getLineRules,
  isSameJh,
  itemGroups,
  lineFigures,
  newLine,
  priceOfItem,
  setGift,
  shownLineFields,
  sizeEntry,
  totalsOf,
  unitNameOf,
  type Choice,
  type ItemGroup,
} from "@/trait/logic/goods";
import type { Chooser } from "../chooser/chooser";
import { askPrices, countIn, findPrices, pickUnit } from "./drawerLookups";
import { useLineStock } from "../line/lineStock";

type Amount = string | number;
/** What all lines of a goods have in common, also those that are still to come. */
type Shared = Pick<BillLine, "warehouse" | "warehouseDis" | "unit" | "unitName" | "data">;

function attrDrawerParts(chooser: Chooser) {
  const { code, chooseType, saleType, selection, company, warehouseTips } = chooser;
  const rules = getLineRules(code);
  const figures = lineFigures(code, "attrDrawer");
  const isInbound = isSameJh(code);
  const isPriceFixed = !!priceLock(code, chooser.isPackdisSource);

  const isOpen = ref(false);
  const row = shallowRef<GoodsRow>();
  const groups = shallowRef<ItemGroup[]>([]);
  const group = shallowRef<ItemGroup>();
  /** The item that a popup or a picker is open for. */
  const choice = shallowRef<Choice>();
  const line = computed(() => choice.value!.line);

  /** Goods leave a warehouse: without one there is neither stock nor price to speak of. */
  const lacksWarehouse = computed(() => !isInbound && !shared.value!.warehouseDis);

  const remembered = new Map<string, Shared>();
  const shared = ref<Shared>();
  function sharedOf(goods: GoodsRow): Shared {
    const key = String(goods.id);
    const { warehouse, warehouseDis } = chooser;
    const start = { warehouse, warehouseDis, unit: goods.unit, unitName: unitNameOf(goods), data: goods.data ?? "" };
    if (!remembered.has(key)) remembered.set(key, start);
    return remembered.get(key)!;
  }

  const choices = computed(() => selection.find(({ goods }) => goods.id === row.value?.id)?.choices ?? []);
  const byItem = computed(() => new Map(choices.value.map((entry) => [entry.id, entry])));
  const shown = computed(() => group.value?.items.flatMap(({ id }) => byItem.value.get(id) ?? []) ?? []);
  const sumOf = (some: readonly Choice[]) => some.reduce((sum, { line: { nums } }) => accAdd(sum, nums), 0);
  const numsOf = ({ items }: ItemGroup) => sumOf(items.flatMap(({ id }) => byItem.value.get(id) ?? []));
  const totals = computed(() =>
    totalsOf(
      code,
      choices.value.map((entry) => entry.line).filter(({ nums }) => !isZero(nums)),
    ),
  );

  const reference = shallowRef<AllReference>();
  /** Gives the prices of the goods in its present unit. */
  let findAll: () => Promise<AllReference | undefined>;
  /** Counts the goods and units that prices were loaded for: only the latest are shown. */
  let priceLoads = 0;
  function loadPrices() {
    const wanted = { goods: row.value!.id, ...shared.value! };
    const load = ++priceLoads;
    // One question for all items, asked again only after it has failed.
    let asked: Promise<AllReference | undefined> | undefined;
    findAll = async () => {
      asked ??= askPrices(chooser, wanted);
      const reply = await asked;
      if (!reply) asked = undefined;
      if (load === priceLoads) reference.value = reply;
      return reply;
    };
    void findAll();
  }
  function startPrices(some: readonly Choice[]) {
    const missing = some.filter(({ line: { price }, isPriceTyped }) => isZero(price) && !isPriceTyped);
    const find = findAll;
    for (const entry of missing) {
      void chooser.startPrice(entry, async () => {
        const reply = await find();
        // An item that the answer does not know has no price.
        return reply && (priceOfItem({ chooseType, saleType }, reply, entry.line.attr) ?? { price: 0 });
      });
    }
  }

  function showGroup(next: ItemGroup) {
    const { fields } = chooser;
    const goods = markRaw(row.value!);
    for (const item of next.items) {
      if (byItem.value.has(item.id)) continue;
      const { warehouse, warehouseDis, unit, unitName, data } = shared.value!;
      const made = newLine(goods, { code, warehouse, warehouseDis, fields }, item);
      Object.assign(made, { unit, unitName, data }); // in place of the goods' own
      addChoice(selection, goods, { id: item.id, line: made, lastPriceDay: "", isPriceTyped: false });
    }
    group.value = next;
    choice.value = shown.value[0];
    startPrices(shown.value);
  }

  function open(goods: GoodsRow) {
    row.value = goods;
    shared.value = sharedOf(goods);
    groups.value = itemGroups(goods);
    const first = groups.value[0];
    if (!first) return;
    reference.value = undefined;
    loadPrices();
    showGroup(first);
    // The list of chosen goods may have moved single lines elsewhere.
    const linePerWarehouse = new Map(choices.value.map((entry) => [entry.line.warehouse, entry.line]));
    for (const each of linePerWarehouse.values()) void stock.updateStock(each);
    isOpen.value = true;
  }

  /** Why the drawer stays open. 完成 (`isDone`) asks for a quantity, Back and a tap beside it do not. */
  function faultOf(isDone: boolean): string | undefined {
    const { totalNums } = totals.value;
    if (isDone && !totalNums) return "请先设置属性数量";
    return totalNums > 0 && !shared.value!.warehouseDis ? `请先选择${warehouseTips}` : undefined;
  }
  /** Closes the drawer, or tells why it stays open. */
  function close(isDone = false) {
    const fault = faultOf(isDone);
    if (fault) _err(fault);
    else isOpen.value = false;
  }
  onBack(() => {
    if (!isOpen.value) return false;
    close();
    return true;
  });

  const setNums = (of: Choice, nums: Amount) => figures.setNums(of.line, nums === "" ? 0 : nums);
  const stock = proxyRefs(
    useLineStock(chooser, { isOpen, row, line, setNums: (nums) => setNums(choice.value!, nums) }),
  );

  /** Numbered pieces count themselves. */
  function setAll(numsFor: (nums: Amount) => Amount) {
    for (const entry of shown.value) if (!isSnCfg(entry.line)) setNums(entry, numsFor(entry.line.nums));
  }
  const stepAll = (step: 1 | -1) =>
    setAll((nums) => (chooser.isCanF ? accAdd(nums, step) : Math.max(0, accAdd(nums, step))));
  /** Its quantity hangs on what is picked from the stock. */
  function isLocked({ line: of }: Choice) {
    if (!rules.serial) return false;
    return isSnCfg(of) || (!isInbound && (company.isSn || (company.isBatch && !of.batch)));
  }

  function setPrices(some: readonly Choice[], change: (line: BillLine) => void) {
    for (const entry of some) {
      change(entry.line);
      chooser.notePrice(entry);
    }
  }
  function setTaxPrice(value: Amount) {
    choice.value!.isPriceTyped = true;
    figures.setTaxPrice(line.value, value);
  }
  const sizes = sizeEntry(() => chooser.fields, {
    setNums: (of, nums) => figures.setNums(of, nums),
    setPrice(of, price) {
      const own = choices.value.find(({ line: { uuid } }) => uuid === of.uuid);
      if (own) setPrices([own], (its) => figures.typeStart(its, { price, discount: 100 }));
    },
  });

  function share(now: Partial<Shared>) {
    Object.assign(shared.value!, now);
    for (const { line: of } of choices.value) Object.assign(of, now);
  }
  async function chooseUnit() {
    const picked = await pickUnit(row.value!);
    if (!picked || picked.id === shared.value!.unit) return;
    if (!choices.value.every((entry) => fillsUnit(entry.line, picked.id))) return _errSnCfg();
    for (const entry of choices.value) countIn(figures, entry, picked);
    share({ unit: picked.id, unitName: picked.nameOr });
    loadPrices();
    startPrices(choices.value);
  }

  async function chooseWarehouse() {
    const isSafe = isInbound || !shared.value!.warehouseDis;
    if (isSafe || (await _cfm("切换仓库数据可能发生改变，确定切换吗？"))) toWarehouseChoose(row.value!.id);
  }
  onShow(() => {
    const picked = isOpen.value && takeBack("warehouseChooseRet");
    if (!picked) return;
    moveLines(
      code,
      choices.value.map((entry) => entry.line),
      picked,
    );
    share({ warehouse: picked.id, warehouseDis: picked.name });
    void stock.updateStock();
  });

  /** What the drawer is open for, down to the item that a picker was opened for; undefined while it is closed. */
  function readOpened() {
    if (!isOpen.value) return undefined;
    return {
      goods: row.value!,
      shared: shared.value!,
      group: groups.value.indexOf(group.value!),
      item: choice.value?.id,
    };
  }
  function reopen(kept: NonNullable<ReturnType<typeof readOpened>>) {
    remembered.set(String(kept.goods.id), kept.shared);
    open(markRaw(kept.goods));
    const shownGroup = groups.value[kept.group];
    if (shownGroup) showGroup(shownGroup);
    choice.value = byItem.value.get(kept.item ?? "");
  }
  // The screen's draft reads `place` when the page is put away, and assigns it after a reload: so the drawer reopens.
  keepForm({
    itemDrawer: {
      get place() {
        return readOpened();
      },
      set place(kept) {
        if (kept) reopen(kept);
      },
    },
  });

  return {
    chooser,
    isInbound,
    isOpen,
    row,
    groups,
    group,
    choice,
    line,
    shared,
    shown,
    fields: computed(() => shownLineFields(chooser.fields)),
    totals,
    lacksWarehouse,
    isPriceFixed,
    isPriceLocked: computed(() => isPriceFixed || !!line.value.zp),
    reference,
    stock,
    numsOf,
    open,
    close,
    tellWarehouse() {
      if (lacksWarehouse.value) _errWareChoose();
    },
    showGroup,
    setNums,
    setAll,
    stepAll,
    isLocked,
    setPrices,
    setTaxPrice,
    setGift: (of: Choice, isGift: boolean) => setGift(figures, of.line, isGift, { price: 0, discount: 100 }),
    sizes,
    setData: (data: string) => share({ data }),
    chooseUnit,
    chooseWarehouse,
    findPrices: () => findPrices(chooser, () => line.value),
    getFieldLabel: (name: string, usual: string) => captionOf(chooser.fields, name, usual),
  };
}

export type AttrDrawer = ShallowUnwrapRef<ReturnType<typeof attrDrawerParts>>;

/** The drawer in which a goods is chosen by its items; every change is in the selection at once. */
export const useAttrDrawer = (chooser: Chooser): AttrDrawer => proxyRefs(attrDrawerParts(chooser));
