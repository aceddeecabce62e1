import { nanoid } from "nanoid";
import { computed, inject, nextTick, ref, watch, type Ref } from "vue";
import { cfgUiFeedback } from "@/config/feedback";
import { ENTRY, holdScreen, showFirst, stack, whileHere } from "@/platform/screens";
import { _cfm, _err, _hideLoading, _suc, feedback } from "./feedback";
import { navigateBack } from "./navigation";
import { allAnswered } from "./openQuestions";
import { postByToken, unansweredSaves, type Params, type Posted, type PostOptions } from "./request";

type Form = Record<string, unknown>;
/** What is said when a field is empty, or a test that gives what is wrong with it. */
export type Rules = Record<string, string | ((value: unknown, form: Form) => string | undefined)>;

const isMissing = (value: unknown) => value === undefined || value === null || String(value).trim() === "";

/** The message of the first rule that does not hold, in the order of the rules. */
export function firstFault(form: Form, rules: Rules): string | undefined {
  for (const [field, rule] of Object.entries(rules)) {
    const fault = typeof rule === "string" ? isMissing(form[field]) && rule : rule(form[field], form);
    if (fault) return fault;
  }
  return undefined;
}

/** Whether the fields of this screen show what is missing in them, although nobody has been there. */
export function useRefused() {
  const screen = inject(ENTRY, undefined);
  return computed(() => !!screen?.isRefused.value);
}

/** Tells why a form is not saved, and brings the first field that it is about into sight. */
export function refuse(fault: string) {
  _err(fault);
  const screen = stack.top();
  if (!screen) return;
  screen.isRefused.value = true;
  void nextTick(() => showFirst(".missing, .van-field:has(.van-field__error-message)"));
}

/** Checks a form, posts it and tells the outcome. */
export async function subWithVal(
  path: string,
  params: Params,
  { rules = {}, ...options }: PostOptions & { rules?: Rules } = {},
): Promise<Posted> {
  const fault = firstFault(params, rules);
  if (fault) {
    refuse(fault);
    return { ok: false, message: fault, isTold: true };
  }
  const posted = await postByToken(path, params, options);
  if (posted.ok) _suc(posted.message);
  else _err(posted.message);
  return posted;
}

/**
 * Whoever goes back while a form is being saved stays with it: where it is refused, it stands there as he entered it.
 * On a dead network the reply can take a minute: whoever wants to go sooner may, once he has been told.
 */
function stayWhile(saving: Ref<boolean>, question: string) {
  const screen = stack.top();
  let wantsBack = false;
  async function askToLeave() {
    if (!saving.value) return;
    _hideLoading();
    const answer = _cfm(question);
    const asked = feedback.question;
    const withdraw = () => {
      if (feedback.question === asked) asked?.answer(false);
    };
    watch(saving, withdraw, { once: true });
    if (await answer) navigateBack();
    else if (saving.value) wantsBack = false;
  }
  function stay() {
    wantsBack = true;
    whileHere(cfgUiFeedback.toastTime, () => void askToLeave(), screen);
  }
  return {
    letGo: screen ? holdScreen(screen, stay) : () => {},
    /** For a form that stays open once it is saved. */
    leaveIfWanted: () => {
      if (wantsBack && stack.top() === screen) navigateBack();
    },
  };
}

/**
 * A record is saved once, as it is when all questions about it are answered: taps meanwhile, and after it has
 * succeeded, do nothing.
 * Posted with its `save_key`, it is stored once even when the reply is lost and the user saves again.
 * `leaveQuestion` is what somebody is asked who goes back before the reply has come.
 */
export function useSave(leaveQuestion: string = cfgUiFeedback.backSavingContent) {
  const saving = ref(false);
  let saved = false;
  let held: ReturnType<typeof stayWhile> | undefined;
  const own = {
    saveKey: nanoid(),
    /** Kept with the form, which asks what became of it when it is taken up again. */
    get isUnanswered() {
      return unansweredSaves.has(own.saveKey);
    },
    set isUnanswered(was) {
      if (was) unansweredSaves.add(own.saveKey);
      else unansweredSaves.delete(own.saveKey);
    },
  };
  return {
    saving,
    own,
    /** `save` tells whether it succeeded; undefined when the tap did not count. */
    async once(save: (save_key: string) => Promise<boolean>): Promise<boolean | undefined> {
      if (saving.value || saved) return undefined;
      saving.value = true;
      held = stayWhile(saving, leaveQuestion);
      try {
        if (!(await allAnswered())) return undefined;
        saved = await save(own.saveKey);
        return saved;
      } finally {
        held.letGo();
        saving.value = false;
      }
    },
    /** The form stays open for the next record, unless somebody has gone back during the save. */
    again() {
      saved = false;
      own.saveKey = nanoid();
      held?.leaveIfWanted();
    },
  };
}
