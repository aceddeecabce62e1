/*
 * Mounts a small application around the real screen stack, feedback and controls, showing
 * PartsScreen for whatever is asked. The title becomes ready once the stack has started, and the
 * tests wait for that.
 */
import { createApp, h } from "vue";
import FeedbackHost from "@/components/feedback-host/FeedbackHost.vue";
import "@/components/tokens.css";
import "@/components/base.css";
import { installControls } from "@/components/controls";
import { ScreenStack, stack } from "@/platform/screens";
import { keepStrayKeys } from "@/platform/strayKeys";
import { closeFeedback } from "@/trait/feedback";
import PartsScreen from "./PartsScreen.vue";

const app = createApp(() => [h(ScreenStack), h(FeedbackHost)]);
installControls(app);
app.mount("#app");
keepStrayKeys();
void stack.start({ load: async () => PartsScreen, closeOverlay: closeFeedback }).then(() => (document.title = "ready"));
