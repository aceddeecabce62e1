import { createApp, defineComponent, h, ref } from "vue";
import "@/components/tokens.css";
import "@/components/base.css";
import {
  onHide,
  onPullDown,
  onReachBottom,
  onShow,
  onUnload,
  ScreenStack,
  stack,
  usePopup,
  useQuery,
} from "@/platform/screens";

const log: string[] = [];

/** One long screen for every address: it keeps a note, can open a panel, and writes down what it is told. */
const TestScreen = defineComponent(() => {
  const { id = "" } = useQuery();
  const note = ref("");
  const panel = usePopup();
  const tell = (event: string) => () => void log.push(`${event} ${id}`);
  onShow(tell("show"));
  onShow(() => {
    if (id === "faulty") throw new Error("a fault of this screen");
  });
  onHide(tell("hide"));
  onUnload(tell("unload"));
  onPullDown(tell("pull"));
  onReachBottom(tell("bottom"));
  return () =>
    h("div", { class: "screen" }, [
      h("div", { class: "screen-body" }, [
        h("input", { value: note.value, onInput: (e: Event) => (note.value = (e.target as HTMLInputElement).value) }),
        h("button", { onClick: () => (panel.value = true) }, panel.value ? "open" : "closed"),
        h("div", { style: "height: 3000px" }),
      ]),
    ]);
});

createApp(ScreenStack).mount("#app");
/** How long a screen is fetched: in ms, or as long as it is held up; and whether it can be had. A reload finds it kept. */
const network = { delay: 0, isHeld: false, lost: false, ...JSON.parse(sessionStorage.getItem("network") ?? "{}") };
const wait = (time: number) => new Promise((done) => setTimeout(done, time));
const load = async () => {
  if (network.delay) await wait(network.delay);
  while (network.isHeld) await wait(10);
  return network.lost ? undefined : TestScreen;
};
Object.assign(window, { stack, log, network });
void stack.start({ load }).then(() => (document.title = "ready"));
