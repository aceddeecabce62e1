import { reactive, watch } from "vue";
import { keepPart } from "@/trait/drafts";
import type { FieldsCfg } from "@/trait/fieldsCfg";
import type { Bill } from "@/trait/logic/form";
import { getStorageSync, setStorageSync } from "@/trait/storage";

/** A field in which a new bill starts with what was last chosen on this phone. */
export interface Habit<Choice> {
  /** Under which the phone remembers it. */
  key: string;
  field: string;
  caption: string;
  /** What a new phone starts with. */
  first: Choice;
}

export function useHabits(bill: Pick<Bill, "state">, fields: Pick<FieldsCfg, "getFieldShow">) {
  /** What the phone remembered when this bill was begun; null once somebody has chosen on the bill itself. */
  const begunWith = keepPart("habits", reactive<Record<string, unknown>>({}));

  /** Nobody could see or undo what a hidden field does: there a bill starts as on a new phone. */
  function choiceOf<Choice>(habit: Habit<Choice>, remembered: unknown = getStorageSync(habit.key)): Choice {
    const counts = !!remembered && fields.getFieldShow(habit.field, habit.caption);
    return counts ? (remembered as Choice) : habit.first;
  }

  /** `take` is told again when the fields' configuration comes late, and when an interrupted bill is back. */
  function startWith<Choice>(habit: Habit<Choice>, take: (choice: Choice) => void) {
    const { key } = habit;
    begunWith[key] = getStorageSync(key);
    watch(
      [() => choiceOf(habit, begunWith[key]), () => bill.state],
      ([choice]) => {
        if (begunWith[key] !== null) take(choice);
      },
      { immediate: true },
    );
  }

  /** The user has chosen: it counts for this bill, and for the next new one. */
  function choose(key: string, choice: unknown) {
    begunWith[key] = null;
    setStorageSync(key, choice);
  }
  return { choiceOf, startWith, choose };
}
