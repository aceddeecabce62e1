import type { FirstAnswers } from "@contract/replies/logins";
import { getStorageSync, setStorageSync } from "./storage";

/**
 * What the server told this user last time, or at his login: a screen begins with it, so that a late reply moves
 * nothing under the thumb.
 */
export function lastKnown<Name extends keyof FirstAnswers>(name: Name) {
  const key = `known:${getStorageSync("userId")}:${name}`;
  return {
    read: () => getStorageSync<FirstAnswers[Name]>(key) || undefined,
    write: (answer: FirstAnswers[Name]) => void setStorageSync(key, answer),
  };
}

export function rememberAll(answers: FirstAnswers) {
  const remember = <Name extends keyof FirstAnswers>(name: Name) => lastKnown(name).write(answers[name]);
  for (const name of Object.keys(answers) as (keyof FirstAnswers)[]) remember(name);
}
