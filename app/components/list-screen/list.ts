import type { Rows } from "@contract/replies";
import { proxyRefs, reactive, ref, type ShallowUnwrapRef } from "vue";
import { onPullDown, onReachBottom, onShow } from "@/platform/screens";
import { takeBack, type SavedKey } from "@/trait/handBacks";
import type { Asked } from "@/trait/asked";
import { toTopEst } from "@/trait/layout";
import type { Field } from "../form-field/field";
import { createLoadList, type Filters } from "../the-load-list/loadList";
import type { Direction, SortOption } from "../the-top-search-screen/sorting";

export type { Filters, SortOption };

interface ListSetup {
  url: string;
  title: string;
  keywordPlace: string;
  sortOptions: readonly SortOption[];
  /** Own filters at the start and after 清空条件; keyword and sort come by themselves. */
  filters?: () => Filters;
  /** What is shown for filters that are chosen on other screens. */
  shown?: () => Record<string, string>;
  /** Lines of the filter panel; what needs more stands in the screen's template. */
  filterFields?: readonly Field[];
  /** The filter panel offers to show stopped records instead of those in use. */
  stops?: true;
  /** Under which an editor hands back the saved row, or "true" for a reload. */
  savedKey?: SavedKey;
  /** 确定 of the filter panel looks for the filters alone. */
  confirmDropsKeyword?: true;
  hasOwnIds?: true;
  /** What 确定 of the filter panel takes over besides the fields. */
  confirmed?: () => Filters;
  /** Sums over all rows are asked for with them, by the same filters. */
  sums?: readonly Asked[];
  /** What else goes with the rows is loaded anew with them. */
  onReload?: (filters: Filters) => void;
}
interface ListDefinition<Row, Sent = Row> extends ListSetup {
  /** Turns the rows of a page, as they were sent, into those of the list. */
  mapper?: (rows: Sent[]) => Row[];
}

/**
 * Gives the values at the first call and none later. A list asks for its `filters` at the start, and again after
 * 清空条件: so that lets go of what the screen was opened with.
 */
export function givenOnce<Values extends object>(first: Values): () => Values | Record<string, never> {
  let next: Values | Record<string, never> = first;
  return () => {
    const values = next;
    next = {};
    return values;
  };
}

/**
 * A screen that only shows a list takes `useList`. One that adds parts of its own takes `listPartsAt`, where a single
 * address tells what the rows hold, and else `listParts`, which is told so by its caller: `listParts<Row>`.
 */
export function listParts<Row extends { id?: unknown }, Sent = Row>(definition: ListDefinition<Row, Sent>) {
  const start = (): Filters => ({
    keyword: "",
    sortField: "",
    sortType: "",
    ...Object.fromEntries((definition.filterFields ?? []).map(({ field }) => [field, ""])),
    ...(definition.stops && { is_stop: 0 }),
    ...definition.filters?.(),
  });
  const llParams = reactive(start());
  const llParamsDis = reactive<Record<string, string>>(definition.shown?.() ?? {});
  /** The switch counts once the panel is confirmed. */
  const showStop = ref(false);
  const list = createLoadList<Row, Sent>({ ...definition, afterInit: toTopEst });

  const reload = () => {
    definition.onReload?.(llParams);
    for (const asked of definition.sums ?? []) void asked.ask({ ...llParams });
    return list.init(llParams);
  };
  const change = (changes: Filters) => {
    Object.assign(llParams, changes);
    return reload();
  };

  onShow(() => {
    const saved = definition.savedKey && takeBack(definition.savedKey);
    if (saved === "true") void reload();
    else if (saved) list.rplItemByField("id", saved.id, saved as Row);
  });
  onPullDown(() => void reload());
  onReachBottom(() => void list.loadListMore(llParams));
  void reload();

  return {
    ...list,
    definition: definition as ListSetup,
    llParams,
    llParamsDis,
    reload,
    search: (keyword: string) => change({ keyword }),
    sort: ({ field, sortType }: { field: string; sortType: Direction }) => change({ sortField: field, sortType }),
    showStop,
    /** 确定 of the filter panel. Its fields have written themselves into `llParams` by then: here comes the rest. */
    confirm: () =>
      change({
        ...(definition.confirmDropsKeyword && { keyword: "" }),
        ...(definition.stops && { is_stop: showStop.value ? 1 : 0 }),
        ...definition.confirmed?.(),
      }),
    reset: () => {
      showStop.value = false;
      for (const record of [llParams, llParamsDis]) for (const field of Object.keys(record)) delete record[field];
      Object.assign(llParamsDis, definition.shown?.());
      return change(start());
    },
  };
}

export type List<Row extends { id?: unknown }> = ShallowUnwrapRef<ReturnType<typeof listParts<Row>>>;

export type RowAt<Path extends keyof Rows> = Rows[Path] & { id?: unknown };
type DefinitionAt<Path extends keyof Rows, Row = RowAt<Path>> = ListDefinition<Row, Rows[Path]> & { url: Path };
/** As `listParts`, with rows that are known by the address. */
export const listPartsAt = <Path extends keyof Rows>(definition: DefinitionAt<Path>) =>
  listParts<RowAt<Path>, Rows[Path]>(definition);

/**
 * A list that follows its screen: search, filters, sort, pull-down, next pages and rows saved elsewhere. What its rows
 * hold is known by its address, and by its mapper.
 */
export function useList<Path extends keyof Rows, Row extends { id?: unknown } = RowAt<Path>>(
  definition: DefinitionAt<Path, Row>,
): List<Row> {
  return proxyRefs(listParts(definition));
}
