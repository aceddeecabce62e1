import { createApp } from "vue";
import App from "./App.vue";
import { installControls } from "./components/controls";
import { frontmost } from "./components/pop-up/background";
import "./components/tokens.css";
import "./components/base.css";
import { authRoutes } from "./config/routes";
import { pageSettings } from "./config/pages";
import { keepOffline } from "./platform/offline";
import { stack } from "./platform/screens";
import { keepStrayKeys } from "./platform/strayKeys";
import { loadAhead, loadScreen } from "./screens";
import { authLogin, handleNotLogin, isLogin } from "./trait/auth";
import { closeFeedback } from "./trait/feedback";
import { dropUnclaimed } from "./trait/handBacks";
import { fetchRights, hasRights, renewRights } from "./trait/logic/global/rights";
import { isCanNewViewPro } from "./trait/logic/global/sysCfg";
import { setTabBarItem } from "./trait/navigation";
import { _errNet } from "./trait/postFeedback";
import { onLoginEnd } from "./trait/request";
import { handle3dTouch } from "./trait/shortcuts";

const app = createApp(App);
installControls(app);
app.mount("#app");

onLoginEnd({ expired: handleNotLogin, removed: (message) => void _errNet(true, message) });

// A mouse plays the finger where there is none.
if (!("ontouchstart" in window)) void import("@vant/touch-emulator");

const needsLogin = (address: Parameters<typeof pageSettings>[0]) => !pageSettings(address).open;

/** The phone colours its status bar with this, and the words in it to match. */
const theme = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]')!;
const tokens = getComputedStyle(document.documentElement);
const white = tokens.getPropertyValue("--sheet");
const blue = tokens.getPropertyValue("--blue-text");

keepStrayKeys();
handle3dTouch();
keepOffline();
let isLoadingAhead = false;

// No top-level await: a screen's chunk may import this one, and both would wait for ever.
void stack
  .start({
    load: async (address) => {
      const isKnown = !needsLogin(address) || !isLogin() || hasRights() || (await fetchRights());
      return isKnown ? loadScreen(address) : undefined;
    },
    instead: (address) => (needsLogin(address) && !isLogin() ? authRoutes.notLogin.page : undefined),
    closeOverlay: closeFeedback,
    frontmost,
    shown({ address }) {
      dropUnclaimed();
      // The new home page leads to sales and stock itself, whichever tab comes first.
      for (const position of [1, 2]) setTabBarItem(position, !isCanNewViewPro());
      theme.content = pageSettings(address).blueTop ? blue : white;
      if (needsLogin(address)) authLogin();
      if (!isLoadingAhead && isLogin()) {
        isLoadingAhead = true;
        void loadAhead();
      }
    },
    // An installed application lies in the background for days and is seldom started anew.
    woken: () => void renewRights(),
  })
  .then(() => {
    performance.mark("first-screen");
    void renewRights();
  });
