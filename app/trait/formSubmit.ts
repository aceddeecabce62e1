import { nanoid } from "nanoid";
import { computed, inject, nextTick, ref, shallowReactive } from "vue";
import { ENTRY, showFirst, stack, type Entry } from "@/platform/screens";
import { _err, _suc } from "./feedback";
import { postByToken, type Params, type Posted, type PostOptions } from "./request";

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

/** Screens on which a save was refused for what their form lacks. */
const refused = shallowReactive(new WeakSet<Entry>());

/** Whether the fields of this screen show what is missing in them, although nobody has been there. */
export function useRefused() {
  const screen = inject(ENTRY, undefined);
  return computed(() => !!screen && refused.has(screen));
}

/** Tells why a form is not saved, and brings the first field that it is about into sight. */
export function refuse(fault: string) {
  _err(fault);
  const screen = stack.top();
  if (!screen) return;
  refused.add(screen);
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
    return { ok: false, message: fault, settled: true };
  }
  const posted = await postByToken(path, params, options);
  if (posted.ok) _suc(posted.message);
  else _err(posted.message);
  return posted;
}

/** What keeps the form of a screen from being saved now, such as a picture that is still on its way. */
const holds = new Set<{ screen: unknown; reason: () => string }>();

/** Gives the end of it. While `reason` gives a text, that is what a save is answered with. */
export function holdSaves(reason: () => string) {
  const hold = { screen: stack.top(), reason };
  holds.add(hold);
  return () => void holds.delete(hold);
}

const reasonToWait = () =>
  [...holds].map(({ screen, reason }) => (screen === stack.top() ? reason() : "")).find((reason) => reason);

/**
 * A record is saved once: taps while a save runs, and after it has succeeded, do nothing.
 * Posted with its `save_key`, it is stored once even when the reply is lost and the user saves again.
 */
export function useSave() {
  const saving = ref(false);
  let saved = false;
  const own = { saveKey: nanoid() };
  return {
    saving,
    own,
    /** `save` tells whether it succeeded; undefined when the tap did not count. */
    async once(save: (save_key: string) => Promise<boolean>): Promise<boolean | undefined> {
      if (saving.value || saved) return undefined;
      const reason = reasonToWait();
      if (reason) return void _err(reason);
      saving.value = true;
      try {
        return (saved = await save(own.saveKey));
      } finally {
        saving.value = false;
      }
    },
    /** The form now holds a new record. */
    again() {
      saved = false;
      own.saveKey = nanoid();
      refused.delete(stack.top()!);
    },
  };
}
