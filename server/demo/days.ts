import { now } from "../calls/fields";

/** So long the company has been trading. */
export const DAYS = 24;

/** So many days ago. */
export const days = (count: number) => now(new Date(Date.now() - count * 86_400_000));

/** When it wrote down what was there: before its first sale. */
export const openingTime = () => `${days(DAYS + 2).slice(0, 10)} 08:00:00`;
