import { reactive, shallowRef, type ShallowUnwrapRef } from "vue";
import { postByToken, type Params } from "@/trait/request";

export type Filters = Params;
export type FooterState = "more" | "loading" | "no-more";

interface LoadListOptions<Row, Sent = Row> {
  /** May depend on the screen; read at each load. */
  url: string | (() => string);
  pageSize?: number;
  /** Each row has an id that no other has. A row that moves to the next page, as others are added, is not shown twice. */
  hasOwnIds?: true;
  /** Turns the rows of a page into the rows to keep. */
  mapper?: (rows: Sent[]) => Row[];
  /** A fresh first page stands in place of what was scrolled. */
  afterInit?: () => void;
}

/** Rows of one server list, loaded page by page. */
export function createLoadList<Row extends object, Sent = Row>({
  url,
  pageSize = 30,
  hasOwnIds,
  mapper,
  afterInit,
}: LoadListOptions<Row, Sent>) {
  const rows = shallowRef<Row[]>([]);
  const state = reactive({
    loading: true,
    failed: false,
    /** Why the server refused; "" when no answer came. */
    refusal: "",
    footer: "more" as FooterState,
    pages: 0,
    /** The end was reached once while nothing was left; from then on the footer says so. */
    sawEnd: false,
  });
  let page = 1;
  /** The last page that has come. */
  let reached = 0;
  let busy = false;
  /** Replies of a load that a later `init` has overtaken are dropped. */
  let current = 0;
  /** What was asked for at `init`: choices not yet confirmed must not get into the next page. */
  let asked: Filters = {};
  /** Rows taken out since then: on the server the rows behind them have moved up by as many. */
  let removed = 0;

  async function loadPage(filters: Filters): Promise<Row[] | undefined> {
    busy = true;
    const load = current;
    Object.assign(filters, { page, limit: pageSize });
    const path = typeof url === "function" ? url() : url;
    const { ok, message, reply, isTold } = await postByToken(
      path,
      { ...asked, page, limit: pageSize },
      { loading: false },
    );
    if (load !== current) return undefined;
    if (isTold && rows.value.length) {
      // Nothing was asked, as there is no network: the rows stay, and their end may be reached again.
      busy = false;
      state.footer = "more";
      return undefined;
    }
    state.loading = false;
    if (!ok) {
      state.refusal = message;
      state.failed = true; // `busy` stays: only a reload goes on from here
      return undefined;
    }
    busy = false;
    const count = Number(reply?.count ?? 0);
    const found = count > 0 && Array.isArray(reply?.info) ? reply.info : undefined;
    if (found) {
      state.pages = Math.ceil(count / pageSize);
      reached = Math.max(reached, page);
      page += 1;
    }
    state.footer = found && page <= state.pages ? "more" : "no-more";
    return found && mapper && found.length ? mapper(found as Sent[]) : ((found ?? []) as Row[]);
  }

  /**
   * Loads afresh from the first page. `filters` also receives `page` and `limit`.
   * Gives what was found, or nothing after a failure and when a later load has overtaken this one.
   */
  async function init(filters: Filters = {}): Promise<Row[] | undefined> {
    current += 1;
    asked = { ...filters };
    page = 1;
    reached = 0;
    removed = 0;
    Object.assign(state, { loading: true, failed: false, footer: "more" });
    rows.value = [];
    const found = await loadPage(filters);
    if (!found) return undefined;
    rows.value = found;
    afterInit?.();
    return found;
  }

  async function loadListMore(filters: Filters = {}) {
    if (state.footer === "no-more") {
      state.sawEnd = true;
      return;
    }
    if (busy) return;
    page = Math.max(1, page - Math.ceil(removed / pageSize));
    removed = 0;
    let isShort: boolean;
    do {
      state.footer = "loading";
      const isAgain = page <= reached;
      const found = await loadPage(filters);
      if (!found) return;
      const added = isAgain || hasOwnIds ? found.filter(isNew) : found;
      rows.value = [...rows.value, ...added];
      isShort = isAgain || !added.length;
    } while (isShort && hasMore());
  }

  const hasMore = () => state.footer === "more";
  const isNew = (row: Row) => !("id" in row) || find("id" as keyof Row, row.id) < 0;
  const find = (field: keyof Row, value: unknown) => rows.value.findIndex((row) => field in row && row[field] == value);

  return {
    rows,
    state,
    init,
    loadListMore,
    getList: () => rows.value,
    rmItemByField(field: keyof Row, value: unknown) {
      const at = find(field, value);
      if (at < 0) return;
      rows.value = rows.value.toSpliced(at, 1);
      removed += 1;
      // What no longer fills the screen cannot be scrolled to its end.
      if (state.footer === "more" && rows.value.length < pageSize / 2) void loadListMore({ ...asked });
    },
    rplItemByField(field: keyof Row, value: unknown, row: Row) {
      const at = find(field, value);
      if (at >= 0) rows.value = rows.value.with(at, row);
    },
    rplDataByField(field: keyof Row, value: unknown, values: Partial<Row>) {
      const at = find(field, value);
      if (at >= 0) rows.value = rows.value.with(at, { ...rows.value[at]!, ...values });
    },
    rplDataByIndex(index: number, values: Partial<Row>) {
      rows.value = rows.value.with(index, { ...rows.value[index]!, ...values });
    },
  };
}

/** As screens and templates hold it. */
export type LoadList<Row extends object> = ShallowUnwrapRef<ReturnType<typeof createLoadList<Row>>>;
