/*
 * Checks that a mounted amount follows a change of the company's settings, while an empty `sym`
 * keeps a count free of any symbol.
 */
import { mount } from "@vue/test-utils";
import { expect, test } from "vitest";
import { nextTick } from "vue";
import { storeSysCfg } from "@/trait/logic/global";
import Money from "./Money";

test("an amount on an open screen takes the company's new symbol; a count has none", async () => {
  storeSysCfg({ sym: "￥" });
  const amount = mount(Money, { props: { value: "28.5" } });
  const count = mount(Money, { props: { value: "28", sym: "", count: true } });
  expect(amount.text()).toBe("￥28.50");
  storeSysCfg({ sym: "$" });
  // Vue renders the new symbol in the next tick.
  await nextTick();
  expect([amount.text(), count.text()]).toEqual(["$28.50", "28"]);
});
