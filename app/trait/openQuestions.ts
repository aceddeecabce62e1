import { stack, type Entry } from "@/platform/screens";

/** What screens have asked about the content of their forms; each gives false when it has failed. */
const open = new Map<Entry | undefined, Set<Promise<boolean>>>();

/**
 * The form of the screen is not saved before this is answered, and the answer has been put into it. A question that
 * fails says why itself, and gives false: what is seen then is not what was meant, so that save ends.
 */
export function holdSaves(question: Promise<unknown>, screen = stack.top()) {
  const questions = open.get(screen) ?? new Set<Promise<boolean>>();
  const answer: Promise<boolean> = question
    .then(
      (given) => given !== false,
      (error) => {
        console.error(error);
        return false;
      },
    )
    .finally(() => {
      questions.delete(answer);
      if (!questions.size) open.delete(screen);
    });
  open.set(screen, questions.add(answer));
}

/** Waits for all answers, also to what is asked meanwhile; false when a question has failed. */
export async function allAnswered(screen = stack.top()): Promise<boolean> {
  const questions = open.get(screen);
  if (!questions) return true;
  const answers = await Promise.all(questions);
  return answers.every(Boolean) && allAnswered(screen);
}
