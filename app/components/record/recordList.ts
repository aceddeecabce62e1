import type { ListedModule, RecordRows } from "@contract/replies/records";
import { computed, proxyRefs, reactive, ref, type ShallowUnwrapRef } from "vue";
import { useQuery, whileHere } from "@/platform/screens";
import { keepForm } from "@/trait/drafts";
import { _suc } from "@/trait/feedback";
import { handBack, nbWithP, seeHandBack, type GrantKey, type PickedRecord, type PickKey } from "@/trait/handBacks";
import { initPageType, type Named } from "@/trait/logic/global";
import { jump, navigateBack } from "@/trait/navigation";
import { _delCfm, _opCfm } from "@/trait/postFeedback";
import { listParts } from "../list-screen/list";
import { withRoot, type EditorQuery, type RecordKind, type RecordRow } from "./kind";

const isSame = (a: unknown, b: unknown) => String(a) === String(b);

interface RecordListOptions<Row> {
  /** In place of the kind's own keys, where an opener asks for others. */
  chooseKey?: PickKey;
  grantKey?: GrantKey;
  /** A tap on a row of the plain list. */
  open?: (row: Row) => void;
  /** What the editor needs to know of this list. */
  editorQuery?: () => EditorQuery;
  /** The same, for new records only. */
  addQuery?: EditorQuery;
  /** Runs with every load from the first page. */
  onReload?: () => void;
}

const GRANTED = 500;

function useGrants(key: GrantKey) {
  const granted = reactive<Named[]>(JSON.parse(seeHandBack(key) ?? "[]"));
  keepForm({ granted });
  return { granted, giveBack: () => handBack(key, JSON.stringify(granted)) };
}

/** The list of goods is one of its own. */
type ListedKind<Module extends ListedModule = ListedModule> = RecordKind<Module> & { record: PickedRecord };

function recordListParts<Row extends RecordRow>(kind: ListedKind, options: RecordListOptions<Row>) {
  const query = useQuery();
  const { record, module, rights } = kind;
  const isAuth = "auth" in query;
  const startedChoosing = initPageType(query) === "choose";
  const pageType = ref(startedChoosing && query.isEditing !== "1" ? "choose" : "");
  const grants = isAuth ? useGrants(options.grantKey ?? `${record}Grant`) : undefined;
  const granted = grants?.granted ?? [];

  const list = listParts<Row>({
    url: `/${module}/lists`,
    hasOwnIds: true,
    title: kind.title,
    keywordPlace: kind.keywordPlace,
    sortOptions: kind.sortOptions,
    filters: kind.filters,
    shown: kind.shown,
    filterFields: kind.filterFields,
    stops: kind.stops,
    savedKey: `${record}Saved`,
    onReload: options.onReload,
  });

  const isGranted = (row: Row) => granted.some(({ id }) => isSame(id, row.id));
  function toggleGrant({ id, name }: Row) {
    const at = granted.findIndex((entry) => isSame(entry.id, id));
    if (at >= 0) granted.splice(at, 1);
    else granted.push({ id, name });
  }
  /** Works on the rows loaded so far; grants of others stay as they are. */
  function grantAll() {
    const rows = list.getList();
    const missing = rows.filter((row) => !isGranted(row));
    (missing.length ? missing : rows).forEach(toggleGrant);
  }
  function returnGrants() {
    if (!grants?.giveBack()) return;
    _suc("授权成功");
    whileHere(GRANTED, navigateBack);
  }

  const choose = (picked: Named) => nbWithP(options.chooseKey ?? `${record}ChooseRet`, picked);
  function tap(row: Row) {
    if (isAuth) toggleGrant(row);
    else if (pageType.value === "choose") choose(row);
    else options.open?.(row);
  }

  const openEditor = (id?: Row["id"]) => {
    const query = { ...options.editorQuery?.(), ...(id === undefined ? options.addQuery : { id }) };
    jump("nt", kind.editor, query);
  };

  async function set(row: Row, verb: "changeDef" | "changeStop", values: Record<string, 0 | 1>, question: string) {
    if (!(await _opCfm(question, `/${module}/${verb}`, { id: row.id, ...values }, list.reload))) return;
    if (verb === "changeDef") void list.reload();
    else list.rmItemByField("id", row.id);
  }
  const isOn = (value: unknown) => Number(value) === 1;

  return {
    ...list,
    kind,
    isAuth,
    isManaging: computed(() => pageType.value !== "choose"),
    /** 编辑 turns a chooser into the list, 取消 turns it back; a plain list has neither. */
    editTitle: computed(() => {
      if (!startedChoosing || !kind.modeSwitch) return "";
      return pageType.value === "choose" ? "编辑" : "取消";
    }),
    switchMode: () =>
      withRoot(rights.edit, () => {
        pageType.value = pageType.value === "choose" ? "" : "choose";
      }),
    /** For a further list of the same kind: it is what this one is. */
    modeQuery: () =>
      startedChoosing ? { pageType: "choose", isEditing: pageType.value === "choose" ? 0 : 1 } : { pageType: "lists" },
    isGranted,
    grantAll,
    returnGrants,
    tap,
    choose,
    add: () => withRoot(rights.add, () => openEditor()),
    edit: (row: Row) => withRoot(rights.edit, () => openEditor(row.id)),
    del: (row: Row) =>
      withRoot(rights.del, async () => {
        if (await _delCfm(`/${module}/del`, { id: row.id }, list.reload)) list.rmItemByField("id", row.id);
      }),
    toggleDef: (row: Row) =>
      withRoot(rights.edit, () => {
        const on = isOn(row.is_def);
        void set(row, "changeDef", { is_def: on ? 0 : 1 }, on ? "确定取消默认吗？" : "确定设为默认吗？");
      }),
    toggleStop: (row: Row) =>
      withRoot(rights.edit, () => {
        const on = isOn(row.is_stop);
        void set(row, "changeStop", { is_stop: on ? 0 : 1 }, on ? "确定启用吗？" : "确定停用吗？");
      }),
  };
}

export type RecordList<Row extends RecordRow> = ShallowUnwrapRef<ReturnType<typeof recordListParts<Row>>>;

/** A list of records in one of its three modes: to manage them, to choose one, to grant several. */
export const useRecordList = <Module extends ListedModule>(
  kind: ListedKind<Module>,
  options: RecordListOptions<RecordRows[Module]> = {},
): RecordList<RecordRows[Module]> => proxyRefs(recordListParts<RecordRows[Module]>(kind, options));
