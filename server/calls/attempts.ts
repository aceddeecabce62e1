import { Refusal } from "../refusal";
import { Turns } from "./turns";

const FREE = 5;
const LONGEST = 5 * 60_000;
const MOST = 10_000;

/** Makes guessing slow: after a few failures each further one doubles the wait. */
export class Attempts {
  /** `until` is no time of day: that may be set back. */
  private readonly failures = new Map<string, { count: number; until: number }>();
  private readonly turns = new Turns();

  /** One after the other for each key, so that many at once gain nothing. */
  guard<T>(key: string, attempt: () => Promise<T | undefined>): Promise<T | undefined> {
    return this.turns.take(key, () => this.judge(key, attempt));
  }

  private async judge<T>(key: string, attempt: () => Promise<T | undefined>) {
    const { count, until } = this.failures.get(key) ?? { count: 0, until: 0 };
    const wait = until - performance.now();
    if (wait > 0) throw new Refusal(`登录失败次数过多，请${Math.ceil(wait / 1000)}秒后再试`);
    const result = await attempt();
    this.failures.delete(key);
    if (result === undefined) {
      const pause = count + 1 < FREE ? 0 : Math.min(1000 * 2 ** (count + 1 - FREE), LONGEST);
      this.failures.set(key, { count: count + 1, until: performance.now() + pause });
      if (this.failures.size > MOST) this.failures.delete(this.failures.keys().next().value ?? "");
    }
    return result;
  }
}
