interface Frame {
  width: number;
  height: number;
  /** Room for the words above the highest point, below the lowest, and beside the first and last. */
  top: number;
  bottom: number;
  side: number;
}

/** Places of values on a line chart. Zero is always in sight, and values may lie below it. */
export function plot(series: readonly (readonly number[])[], { width, height, top, bottom, side }: Frame) {
  const all = series.flat();
  const least = Math.min(0, ...all);
  const most = Math.max(0, ...all) || (least ? 0 : 1); // zeros alone lie at the bottom
  const count = Math.max(0, ...series.map(({ length }) => length));
  const span = most - least;
  const x = (index: number) => (count > 1 ? side + (index * (width - 2 * side)) / (count - 1) : width / 2);
  const y = (value: number) => top + ((most - value) / span) * (height - top - bottom);
  /** A curve that is flat at its points, so that it never dips below a value. */
  const curve = (values: readonly number[]) =>
    values
      .map((value, index) => {
        if (!index) return `M${x(0)} ${y(value)}`;
        const middle = (x(index - 1) + x(index)) / 2;
        return `C${middle} ${y(values[index - 1]!)} ${middle} ${y(value)} ${x(index)} ${y(value)}`;
      })
      .join("");
  return { x, y, curve, least, most };
}

/** Which of so many points bear words, so that these do not run into each other; the last always does. */
export function labelled(count: number, most: number): number[] {
  const step = Math.max(1, Math.ceil(count / most));
  return Array.from({ length: count }, (_, index) => index).filter((index) => (count - 1 - index) % step === 0);
}

interface Share {
  /** Of the whole, in percent. */
  length: number;
  from: number;
}
/** Parts of a ring. What is below zero is no part of a whole. */
export function shares(values: readonly number[]): Share[] {
  const whole = values.reduce((sum, value) => sum + Math.max(0, value), 0);
  let from = 0;
  return values.map((value) => {
    const length = whole ? (Math.max(0, value) / whole) * 100 : 0;
    const share = { length, from };
    from += length;
    return share;
  });
}
