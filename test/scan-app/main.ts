/*
 * Builds a small app around the real screen stack, scanner and message host, for a browser test to
 * drive. Tests reach into it through the objects put on `window`.
 */
import { createApp, defineComponent, h, type Component } from "vue";
import FeedbackHost from "@/components/feedback-host/FeedbackHost.vue";
import "@/components/tokens.css";
import "@/components/base.css";
import { installControls } from "@/components/controls";
import { usePdaScan } from "@/components/the-pda-scan/pdaScan";
import { emitBroadcast } from "@/platform/broadcast";
import { ScreenStack, stack, useQuery } from "@/platform/screens";
import { closeFeedback } from "@/trait/feedback";
import { _scan } from "@/trait/scanner";

const log: string[] = [];

/** Every screen scans, with the camera and by hand, and writes down what it gets. */
const ScanScreen = defineComponent(() => {
  // A screen without an id in its query, such as the one at the start, logs as "first".
  const { id = "first" } = useQuery();
  usePdaScan((code) => log.push(`${id} ${code}`));
  const scan = async () => log.push(String(await _scan()));
  return () => h("div", { class: "screen" }, h("button", { style: "margin: 80px", onClick: scan }, "scan"));
});

const app = createApp(() => [h(ScreenStack), h(FeedbackHost)]);
installControls(app);
app.mount("#app");
Object.assign(window, { stack, log, emitBroadcast });
const screens = import.meta.glob<{ default: Component }>("../../app/pagesOther/pda/*.vue");
/**
 * Addresses with a file in the glob get the real screen; the rest fall back to `ScanScreen`.
 */
const load = async (address: string) => (await screens[`../../app${address}.vue`]?.())?.default ?? ScanScreen;
// The title tells a test that the stack is ready to use.
void stack.start({ load, closeOverlay: closeFeedback }).then(() => (document.title = "ready"));
