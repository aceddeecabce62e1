/*
 * Keeps which goods, or items of one goods, are ticked for label printing and how many copies each
 * gets. Pure functions work out new lists and counts; choiceParts holds the state and passes ticks
 * and copy changes through change, from which the totals follow. print turns the list into a job,
 * and the back handler asks before a choice is lost.
 */
import { wholeCopies, type LabelPrintEntry } from "@contract/labels/job";
import { computed, proxyRefs, ref, shallowRef, type ShallowUnwrapRef } from "vue";
import { onBack } from "@/platform/screens";
import { _cfm, _err, keepForm, navigateBack } from "@/trait";
import { openLabels } from "@/trait/print/labels";

type Id = string | number;

/** Goods, or an item of one. */
export interface Printable {
  id: Id;
  stock?: Id | null;
  /** How many items a goods has, each with a label of its own. */
  attr_nums?: Id;
}
export interface Chosen extends Printable {
  /** As typed: "" while its box is empty. */
  printNums: Id;
}

/**
 * Nothing usable, 0 included, becomes one copy. Stock goes through wholeCopies alone in
 * countLabels, so there zero stays zero.
 */
export const copiesOf = (nums: unknown) => wholeCopies(nums) || 1;
const isSame =
  ({ id }: Printable) =>
  (other: Printable) =>
    String(other.id) === String(id);

/**
 * Gives a new array either way. A row added starts at one copy, and allOf uses this with an empty
 * list to make fresh entries.
 */
export const toggled = (chosen: readonly Chosen[], row: Printable): Chosen[] =>
  chosen.some(isSame(row))
    ? chosen.filter((one) => !isSame(row)(one))
    : [...chosen, { id: row.id, stock: row.stock, attr_nums: row.attr_nums, printNums: 1 }];

/** All these rows and no others; who had copies keeps them. */
export const allOf = (chosen: readonly Chosen[], rows: readonly Printable[]): Chosen[] =>
  rows.flatMap((row) => toggled([], row)).map((row) => chosen.find(isSame(row)) ?? row);

/**
 * By stock, copies and attr_nums are ignored. Otherwise 2 copies of a goods with 4 items make 8
 * labels, and a missing attr_nums counts as 1.
 */
export const countLabels = (chosen: readonly Chosen[], byStock: boolean): number =>
  chosen.reduce(
    (sum, { stock, printNums, attr_nums }) =>
      sum + (byStock ? wholeCopies(stock) : copiesOf(printNums) * copiesOf(attr_nums)),
    0,
  );

interface Source {
  rows: () => readonly Printable[];
  /** The goods whose items are chosen; without it whole goods are. */
  goods?: Id;
}

function choiceParts({ rows, goods }: Source) {
  // A shallowRef notices only a new array, so entries are replaced and not altered in place;
  // otherwise checkedNums would go stale.
  const checkedList = shallowRef<Chosen[]>([]);
  const isCheckedAll = ref(false);
  const isByStock = ref(false);
  const checkedNums = computed(() => countLabels(checkedList.value, isByStock.value));
  const hasBegun = ref(false);
  keepForm({ checkedList, isCheckedAll, isByStock, hasBegun });
  // With goods given this is 0 until the first change and 1 from then on, even if all items are
  // unticked again.
  const checkedGoods = computed(() => (goods ? Number(hasBegun.value) : checkedList.value.length));

  function change(chosen: Chosen[]) {
    checkedList.value = chosen;
    hasBegun.value = true;
  }
  const setCopies = (nums: (one: Chosen) => Id) =>
    change(checkedList.value.map((one) => ({ ...one, printNums: nums(one) })));
  function hasChosen(): boolean {
    if (!checkedList.value.length) _err("请先选择要打印的商品");
    return checkedList.value.length > 0;
  }

  function getPrintList(): LabelPrintEntry[] {
    return checkedList.value.map(({ id, printNums }) => {
      const nums = copiesOf(printNums);
      // An item travels as aid under its goods' id; a whole goods has aid 0.
      return goods ? { id: goods, aid: id, nums } : { id, aid: 0, nums };
    });
  }
  function print() {
    if (!hasChosen()) return;
    const job = { entries: getPrintList(), goods: checkedGoods.value, nums: checkedNums.value };
    openLabels(job, { type: goods ? "detail" : "list", isByStock: isByStock.value });
  }

  let isLeaving = false;
  async function leave() {
    if (checkedList.value.length && !(await _cfm("您已选中条目，确定返回吗？"))) return;
    // Set before going back, so that the handler below answers false instead of asking a second
    // time.
    isLeaving = true;
    navigateBack();
  }
  onBack(() => {
    if (isLeaving || !checkedList.value.length) return false;
    void leave();
    return true;
  });

  return {
    checkedList,
    isCheckedAll,
    isByStock,
    checkedNums,
    checkedGoods,
    hasChosen,
    print,
    find: (row: Printable) => checkedList.value.find(isSame(row)),
    toggle: (row: Printable) => change(toggled(checkedList.value, row)),
    toggleAll() {
      isCheckedAll.value = !isCheckedAll.value;
      change(isCheckedAll.value ? allOf(checkedList.value, rows()) : []);
    },
    // Kept as typed, so a box can stay empty while it is edited; setAllNums turns its number into
    // whole copies first.
    setNums: (row: Printable, nums: Id) => setCopies((one) => (isSame(row)(one) ? nums : one.printNums)),
    setAllNums: (nums: Id) => setCopies(() => copiesOf(nums)),
  };
}
export type LabelChoice = ShallowUnwrapRef<ReturnType<typeof choiceParts>>;

/** What is ticked for a job of labels, and with how many copies. */
export const useChoice = (source: Source): LabelChoice => proxyRefs(choiceParts(source));
