import type { FirstAnswers } from "@contract/replies/logins";
import { storedKeys } from "@/platform/storage";
import { getStorageSync, removeStorageSync, setStorageSync } from "./storage";

const PREFIX = "known:";

/** What the server told this user last time: a screen begins with it, so that a late reply moves nothing under the thumb. */
export function lastKnown<T>(name: string) {
  const user = getStorageSync("userId");
  const key = `${PREFIX}${user}:${name}`;
  return {
    read: () => getStorageSync<T>(key) || undefined,
    write(value: T) {
      // A reply may come after its user has signed out.
      if (getStorageSync("userId") === user) setStorageSync(key, value);
    },
  };
}

/** The same of what already comes with the login. */
export const firstAnswer = <Name extends keyof FirstAnswers>(name: Name) => lastKnown<FirstAnswers[Name]>(name);

export function rememberAll(answers: FirstAnswers) {
  for (const [name, answer] of Object.entries(answers)) lastKnown(name).write(answer);
}

/** Figures of the company are not for whoever holds the phone next. */
export function dropLastKnown() {
  for (const key of storedKeys()) if (key.startsWith(PREFIX)) removeStorageSync(key);
}
