import type { Replies } from "@contract/replies";
import { onBeforeMount, proxyRefs, reactive, ref } from "vue";
import { navigationDelayCfg } from "@/config/routes";
import { onceHere, onShow, stack, useQuery, useScreen } from "@/platform/screens";
import type { Waiting } from "@/trait/asked";
import { endDraft, keepPart, renewDraft, resumeDraft, resumeStored } from "@/trait/drafts";
import { subWithVal, useRefused, useSave } from "@/trait/formSubmit";
import { leaveWord, tellBelow } from "@/trait/handBacks";
import { toTopEst } from "@/trait/layout";
import type { Named } from "@/trait/logic/global";
import { settleLostSave } from "@/trait/lostSaves";
import { navigateBack } from "@/trait/navigation";
import { getEditInfo } from "@/trait/request";
import { choose, type Field } from "../form-field/field";
import type { EditedModule, RecordKind } from "./kind";

type Form = Record<string, string | number | undefined>;
type Loaded = Record<string, unknown>;

interface RecordEditorOptions<Info> {
  /** What a new record starts with beside its empty fields; also after 保存并继续新增. */
  start?: () => Form;
  /** Turns the loaded record into form values and the words shown for chosen ones. */
  fromServer?: (record: Info) => { form: Loaded; shown?: Record<string, string> };
  /** Last changes before the record is posted. */
  beforeSave?: (form: Form) => void;
  /** After 保存并继续新增, once the form is empty again; given what it held. */
  afterReset?: (saved: Form) => void;
  /** Other screens may have handed something back; the record is there, and on top. */
  onHandBack?: () => void;
}

const isChosen = (field: Field) => field.entry === "choose" || field.entry === "sheet";

/** `classInfo` {id, name} of a loaded record becomes its field `class` and the word shown for it. */
function takeChosen(record: Loaded, fields: readonly Field[]) {
  const form = { ...record };
  const shown: Record<string, string> = {};
  for (const { field } of fields.filter(isChosen)) {
    const info = form[`${field}Info`] as Partial<Named> | null | undefined;
    delete form[`${field}Info`];
    if (!info?.id) continue;
    form[field] = info.id;
    shown[field] = info.name ?? "";
  }
  return { form, shown };
}

/** Adds or edits one record of a kind and hands it back to the list below. */
export function useRecordEditor<Module extends EditedModule>(
  kind: RecordKind<Module>,
  options: RecordEditorOptions<Replies[`/${Module}/getInfo`]> = {},
) {
  const { record, module } = kind;
  const { id = "" } = useQuery();
  const screen = useScreen();
  const savedKey = `${record}Saved` as const;
  const fields = kind.sections.flatMap((section) => section.fields);
  const start = (): Form => ({
    id: "",
    ...Object.fromEntries(fields.map(({ field }) => [field, ""])),
    ...(kind.remark ? { data: "" } : {}),
    ...options.start?.(),
  });

  const form = reactive<Form>({ ...start(), id });
  /** Words of fields whose values are chosen elsewhere. */
  const shown = reactive<Record<string, string>>({});
  /** A record that has not arrived must not be saved: its empty fields would replace the stored ones. */
  const state = ref<Waiting>("loading");
  /** Why it did not come, where the server has said so. */
  const problem = ref("");
  const { saving, own, once, again } = useSave();

  const secrets = fields.filter(({ entry }) => entry === "password").map(({ field }) => field);
  keepPart("form", form, { except: secrets });
  keepPart("shown", shown);
  keepPart("save", own); // saved again after a reload, it is known to the server

  async function load() {
    const settling = settleLostSave(screen);
    if (settling) await settling;
    if (id) {
      state.value = "loading";
      problem.value = "";
      const onRefused = (why: string) => {
        problem.value = why;
      };
      const loaded = await getEditInfo(`/${module}/getInfo`, { id }, onRefused);
      if (!loaded?.info) {
        state.value = "failed";
        return;
      }
      const taken = options.fromServer?.(loaded.info);
      const chosen = takeChosen(taken?.form ?? { ...loaded.info }, fields);
      Object.assign(form, chosen.form);
      Object.assign(shown, chosen.shown, taken?.shown);
    }
    // A copy is a new record.
    const resuming = form.id ? resumeStored(screen) : resumeDraft(screen);
    if (resuming) await resuming;
    state.value = "ready";
    takeHandBacks();
  }
  const takeHandBacks = () => {
    if (state.value === "ready" && stack.top() === screen) options.onHandBack?.();
  };
  onShow(takeHandBacks);
  // The screen has set itself up by then, and is not drawn yet.
  onBeforeMount(() => void load());

  /** Fields that a person has been in: what is wrong there is told there. What is missing, a field tells itself. */
  const left = reactive(new Set<string>());
  const isRefused = useRefused();
  function faultOf(field: string) {
    const rule = kind.rules?.[field];
    return typeof rule === "function" && (left.has(field) || isRefused.value) ? rule(form[field], form) : undefined;
  }

  function reset() {
    const saved = { ...form };
    left.clear();
    screen.isRefused.value = false;
    for (const key of Object.keys(form)) delete form[key];
    for (const key of Object.keys(shown)) delete shown[key];
    Object.assign(form, start());
    options.afterReset?.(saved);
    again();
    renewDraft(screen);
  }

  function leaveWith(saved: unknown, steps: number) {
    if (steps === 1 && saved) leaveWord(savedKey, saved);
    navigateBack(steps);
  }

  /** `steps` back; further than one leads past the list. */
  async function save(thenNext = false, steps = 1) {
    if (state.value !== "ready") return;
    const saved = await once(async (save_key) => {
      options.beforeSave?.(form);
      const { ok, reply, isLost } = await subWithVal(`/${module}/save`, { ...form, save_key }, { rules: kind.rules });
      if (ok || isLost) tellBelow(screen, savedKey, "true");
      if (!ok) return false;
      endDraft(screen);
      if (!thenNext) onceHere(navigationDelayCfg.delay, () => leaveWith(reply?.newInfo, steps), screen);
      return true;
    });
    if (!thenNext || !saved) return;
    reset();
    if (stack.top() === screen) toTopEst();
  }

  return proxyRefs({
    kind,
    title: `${id ? "编辑" : "新增"}${kind.title}`,
    form,
    shown,
    state,
    problem,
    saving,
    load,
    faultOf,
    leave: (field: string) => void left.add(field),
    choose: (field: string, picked: Named) => choose({ form, shown }, field, picked),
    save: () => save(),
    saveAndNext: () => save(true),
    saveAndLeave: (steps: number) => save(false, steps),
  });
}

export type RecordEditor = ReturnType<typeof useRecordEditor>;
