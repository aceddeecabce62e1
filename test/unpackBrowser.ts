import { browserPath } from "./browser";

/** Once, before the test files start: all at the same time they would write over the program that one of them runs. */
export async function setup() {
  await browserPath();
}
