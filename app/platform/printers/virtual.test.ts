/*
 * Checks that a large write and a small one after it add up in the output, in order.
 */
import { expect, test } from "vitest";
import { output, virtualCentral } from "./virtual";

test("a printer on the screen takes pictures of any size", async () => {
  await virtualCentral.connect("demo-110", "");
  const [channel] = await virtualCentral.channels("demo-110");
  const picture = new Uint8Array(250_000).fill(7);
  await channel!.write(picture);
  await channel!.write(Uint8Array.of(1, 2));
  expect(output.bytes.length).toBe(250_002);
  // The last byte of the first write, then the whole second one.
  expect(Array.from(output.bytes.slice(-3))).toEqual([7, 1, 2]);
});
