import type { Replies } from "@contract/replies";
import { computed, proxyRefs, ref, shallowRef } from "vue";
import { lastKnown } from "./lastKnown";
import { getInfo, type Params } from "./request";

/** Whether what a screen waits for is there. */
export type Waiting = "loading" | "failed" | "ready";

/** One question to the server, and what has come of it. Its screen tells what went wrong. */
export interface Asked<Info = unknown> {
  /** The last answer; it stays until the next one is there. */
  info: Info | undefined;
  /** Why the last question has no answer; "" while nothing is wrong. */
  problem: string;
  state: Waiting;
  /** `info` answers the last question, not an earlier one. */
  isLatest: boolean;
  /** `info` tells of the day or month that is now, not of the one before. */
  isOfNow: boolean;
  /** Late answers to an earlier question do not count. */
  ask: (params?: Params) => Promise<void>;
  /** The last question once more. */
  again: () => Promise<void>;
}

interface AskedOptions {
  /** Begins with what the server told this user last time. */
  isRemembered?: boolean;
  /** Names the day or month that the answers tell of. */
  period?: () => string;
}

interface Told<Info> {
  info: Info;
  period: string;
}

export function useAsked<Path extends keyof Replies>(
  path: Path,
  { isRemembered = false, period = () => "" }: AskedOptions = {},
): Asked<Replies[Path]> {
  const known = lastKnown<Told<Replies[Path]>>(path);
  const remembered = isRemembered ? known.read() : undefined;
  const info = shallowRef(remembered?.info);
  const toldOf = ref(remembered?.period);
  const now = ref(period());
  const isLatest = ref(false);
  const problem = ref("");
  const state = computed((): Waiting => {
    if (info.value !== undefined) return "ready";
    return problem.value ? "failed" : "loading";
  });
  let asked = 0;
  let last: Params = {};

  async function ask(params: Params = {}) {
    const turn = ++asked;
    last = params;
    problem.value = "";
    isLatest.value = false;
    now.value = period();
    const onRefused = (why: string) => {
      if (turn === asked) problem.value = why || "数据获取失败";
    };
    const reply = await getInfo(path, params, { onRefused, isQuiet: true });
    if (!reply || turn !== asked) return;
    info.value = reply.info;
    toldOf.value = now.value;
    isLatest.value = true;
    if (isRemembered) known.write({ info: reply.info, period: now.value });
  }
  const isOfNow = computed(() => toldOf.value === now.value);
  return proxyRefs({ info, problem, state, isLatest, isOfNow, ask, again: () => ask(last) });
}
