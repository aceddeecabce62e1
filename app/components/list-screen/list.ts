import type { Rows } from "@contract/replies";
import { proxyRefs, reactive, type ShallowUnwrapRef } from "vue";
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
  /** Told what counts after 确定 and after 清空条件, for what the phone remembers. */
  onChosen?: (filters: Filters, shown: Record<string, string>) => void;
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

/** Changes what counts. A panel that is open keeps what was chosen there meanwhile. */
function set<Value>(counting: Record<string, Value>, inPanel: Record<string, Value>, changes: Record<string, Value>) {
  for (const [field, value] of Object.entries(changes)) {
    if (inPanel[field] === counting[field]) inPanel[field] = value;
    counting[field] = value;
  }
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
  /** By these the rows are loaded. */
  const llParams = reactive(start());
  const llParamsDis = reactive<Record<string, string>>(definition.shown?.() ?? {});
  /** What is being chosen in the filter panel: it counts from 确定 on. */
  const panel = reactive<{ form: Filters; shown: Record<string, string> }>({ form: {}, shown: {} });
  const openPanel = () => {
    panel.form = { ...llParams };
    panel.shown = { ...llParamsDis };
  };
  openPanel();
  const list = createLoadList<Row, Sent>({ ...definition, afterInit: toTopEst });

  const reload = () => {
    definition.onReload?.(llParams);
    for (const asked of definition.sums ?? []) void asked.ask({ ...llParams });
    return list.init(llParams);
  };
  /** For what counts at once. */
  const change = (changes: Filters, shown: Record<string, string> = {}) => {
    set(llParams, panel.form, changes);
    set(llParamsDis, panel.shown, shown);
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
    panel,
    openPanel,
    reload,
    change,
    search: (keyword: string) => change({ keyword }),
    sort: ({ field, sortType }: { field: string; sortType: Direction }) => change({ sortField: field, sortType }),
    /** 确定 of the filter panel. */
    confirm: () => {
      Object.assign(llParams, panel.form);
      if (definition.confirmDropsKeyword) llParams.keyword = "";
      Object.assign(llParamsDis, panel.shown);
      definition.onChosen?.(llParams, llParamsDis);
      return reload();
    },
    reset: () => {
      for (const record of [llParams, llParamsDis]) for (const field of Object.keys(record)) delete record[field];
      Object.assign(llParams, start());
      Object.assign(llParamsDis, definition.shown?.());
      openPanel();
      definition.onChosen?.(llParams, llParamsDis);
      return reload();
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
