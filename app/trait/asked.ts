import type { Replies } from "@contract/replies";
import { computed, proxyRefs, ref, shallowRef } from "vue";
import { lastKnown } from "./lastKnown";
import { getInfo, type Params } from "./request";

/** Whether what a screen waits for is there. */
export type Waiting = "loading" | "failed" | "ready";

/** One question to the server, and what has come of it. */
export interface Asked<Info = unknown> {
  /** The last answer; it stays until the next one is there. */
  info: Info | undefined;
  /** Why the last question has no answer; "" while nothing is wrong. */
  problem: string;
  state: Waiting;
  /** Late answers to an earlier question do not count. */
  ask: (params?: Params) => Promise<void>;
  /** The last question once more. */
  again: () => Promise<void>;
}

interface AskedOptions {
  /** Begins with what the server told this user last time. */
  isRemembered?: boolean;
  /** While there is nothing to show, the reason stands in its place, and needs no toast. */
  isToldThere?: boolean;
}

export function useAsked<Path extends keyof Replies>(
  path: Path,
  { isRemembered = false, isToldThere = false }: AskedOptions = {},
): Asked<Replies[Path]> {
  const known = lastKnown<Replies[Path]>(path);
  const info = shallowRef(isRemembered ? known.read() : undefined);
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
    const onRefused = (why: string) => {
      if (turn === asked) problem.value = why || "数据获取失败";
    };
    const reply = await getInfo(path, params, { onRefused, isToldThere: isToldThere && info.value === undefined });
    if (!reply || turn !== asked) return;
    info.value = reply.info;
    if (isRemembered) known.write(reply.info);
  }
  return proxyRefs({ info, problem, state, ask, again: () => ask(last) });
}
