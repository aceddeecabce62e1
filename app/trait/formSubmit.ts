import { ref } from "vue";
import { _err, _suc } from "./feedback";
import { postByToken, type Params, type Posted, type PostOptions } from "./request";

type Form = Record<string, unknown>;
/** What is said when a field is empty, or a test that gives what is wrong with it. */
export type Rules = Record<string, string | ((value: unknown, form: Form) => string | undefined)>;

const isEmpty = (value: unknown) => value === undefined || value === null || String(value).trim() === "";

/** The message of the first rule that does not hold, in the order of the rules. */
export function firstFault(form: Form, rules: Rules): string | undefined {
  for (const [field, rule] of Object.entries(rules)) {
    const fault = typeof rule === "string" ? isEmpty(form[field]) && rule : rule(form[field], form);
    if (fault) return fault;
  }
  return undefined;
}

/** Checks a form, posts it and tells the outcome. */
export async function subWithVal(
  path: string,
  params: Params,
  { rules = {}, ...options }: PostOptions & { rules?: Rules } = {},
): Promise<Posted> {
  const fault = firstFault(params, rules);
  if (fault) {
    _err(fault);
    return { ok: false, message: fault, settled: true };
  }
  const posted = await postByToken(path, params, options);
  if (posted.ok) _suc(posted.message);
  else _err(posted.message);
  return posted;
}

/** A record is saved once: taps while a save runs, and after it has succeeded, do nothing. */
export function useSave() {
  const saving = ref(false);
  let saved = false;
  return {
    saving,
    /** `save` tells whether it succeeded; undefined when the tap did not count. */
    async once(save: () => Promise<boolean>): Promise<boolean | undefined> {
      if (saving.value || saved) return undefined;
      saving.value = true;
      try {
        return (saved = await save());
      } finally {
        saving.value = false;
      }
    },
    /** The form now holds a new record. */
    again: () => void (saved = false),
  };
}
