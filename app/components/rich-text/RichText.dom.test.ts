/*
 * Mounts the rich text component with raw markup and compares the HTML it ends up showing with
 * what the allowlist leaves.
 */
import { mount } from "@vue/test-utils";
import { expect, test } from "vitest";
import RichText from "./RichText.vue";

async function shown(html: string) {
  const view = mount(RichText, { props: { html } });
  // Cleaning awaits an on-demand import, so the element starts empty and is polled. A row whose
  // markup cleans to nothing would time out here.
  await expect.poll(() => view.element.innerHTML).not.toBe("");
  return view.element.innerHTML;
}

test.each([
  ["<h3>新版</h3><ul><li><b>更快</b></li></ul>", "<h3>新版</h3><ul><li><b>更快</b></li></ul>"],
  ['<img src="/files/a.png" onerror="alert(1)">好', '<img src="/files/a.png">好'],
  ["<script>alert(1)</script>好", "好"],
  ['<a href="javascript:alert(1)">看</a>', "看"],
  ['<p style="position:fixed;inset:0" class="screen">盖</p>', "<p>盖</p>"],
  ['<form action="//x"><input name="password"></form>好<iframe src="//x"></iframe>', "好"],
  ['<svg><a xlink:href="javascript:alert(1)"><text>x</text></a></svg>好', "好"],
])("%s shows %s", async (html, expected) => {
  expect(await shown(html)).toBe(expected);
});
