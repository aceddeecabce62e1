/** Keeps the screen on while something runs: a browser slows down the timers of a dark one. */
export async function keepAwake<T>(work: () => Promise<T>): Promise<T> {
  const { wakeLock } = navigator as Partial<Navigator>;
  const lock = await wakeLock?.request("screen").catch(() => undefined);
  try {
    return await work();
  } finally {
    void lock?.release();
  }
}
