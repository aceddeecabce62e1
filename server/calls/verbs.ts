import type { Verb } from "./call";

/** Every verb by its path, "sale/getInfo". `modules.ts` fills it; what is itself part of a module can look here only. */
export const verbs = new Map<string, Verb>();
