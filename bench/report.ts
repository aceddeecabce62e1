/** Prints one measured value beside its goal. */
export const report = (what: string, value: number, unit: "ms" | "KB", goal: number) =>
  process.stdout.write(`${what.padEnd(56)} ${value.toFixed(value < 10 ? 1 : 0).padStart(6)} ${unit}   goal ${goal}\n`);

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!;

export const RUNS = 7;

export async function medianOf(run: () => Promise<number>): Promise<number> {
  const values: number[] = [];
  for (let i = 0; i < RUNS; i++) values.push(await run());
  return median(values);
}
