/*
 * Mounts a small form on `useFieldsCfg` with a stubbed `fetch`, and follows one caption from the
 * form's own to the fetched one and on to a changed one.
 */
import { flushPromises, mount } from "@vue/test-utils";
import { expect, test, vi } from "vitest";
import { defineComponent } from "vue";
import { ENTRY } from "@/platform/screens/hooks";
import type { Entry } from "@/platform/screens";
import { fieldsCfgUpdated, useFieldsCfg } from "./fieldsCfg";

test("an open form reads again when its own fields were changed, until it is left", async () => {
  let caption = "导购";
  const fetched = vi.fn(async () =>
    Response.json({
      state: "success",
      info: { list: [{ field: "salesman", label: "业务员", labelRet: caption }], isCanFieldsM: "0" },
    }),
  );
  vi.stubGlobal("fetch", fetched);
  const hooks: Entry["hooks"] = new Map();
  const form = mount(
    defineComponent({
      setup: () => ({ cfg: useFieldsCfg("sale") }),
      template: "<p>{{ cfg.getFieldLabel('salesman', '业务员') }}</p>",
    }),
    { global: { provide: { [ENTRY as symbol]: { hooks } } } },
  );
  expect(form.text()).toBe("业务员");
  await form.vm.cfg.loadFieldsCfg();
  await flushPromises();
  expect(form.text()).toBe("导购");

  caption = "顾问";
  // Another module's notice must not make this form read.
  fieldsCfgUpdated("bor");
  fieldsCfgUpdated("sale");
  // The notice gives no promise to wait for, so the text is polled.
  await expect.poll(() => form.text()).toBe("顾问");
  hooks.get("unload")?.forEach((call) => call());
  fieldsCfgUpdated("sale");
  // One read by `loadFieldsCfg` and one for the "sale" notice while the form was open.
  expect(fetched).toHaveBeenCalledTimes(2);
});
