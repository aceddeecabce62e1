/*
 * Holds the state of the home page: two sets of figures that can be covered, the money flow, the
 * tutorials and the chosen model. Stored values fill the refs first, then the keepFresh callback
 * asks again, and the computed values decide which part of an answer the page may read. The
 * figures are asked for only behind an open eye and after login, while the tutorials need neither.
 */
import type { Replies } from "@contract/replies";
import type { Film } from "@contract/replies/home";
import { computed, proxyRefs, ref, shallowRef, type ShallowUnwrapRef } from "vue";
import { keepFresh, onShow } from "@/platform/screens";
import {
  firstAnswer,
  getDateTime,
  getInfo,
  getStorageSync,
  isLogin,
  setStorageSync,
  useAsked,
  type Asked,
} from "@/trait";
import { noAssets, noCounts, type KnownAssets, type KnownCounts } from "./figures";

/** Figures behind an eye: closed, nothing is asked for, and an answer that was still on its way is not shown. */
function useEye(key: string, asked: Asked) {
  // Anything but the string "false" counts as open, so a key that was never written starts open.
  const readOpen = () => getStorageSync(key) !== "false";
  const isOpen = ref(readOpen());
  function load() {
    isOpen.value = readOpen();
    if (isOpen.value && isLogin()) void asked.ask();
  }
  function flip() {
    // Flips what is stored, not the ref, and load then copies the result back. Opening thus asks
    // at once, and closing asks for nothing.
    setStorageSync(key, String(!readOpen()));
    load();
  }
  return { isOpen, load, flip };
}

/** What was sold yesterday is not what was sold today; what waits for somebody may wait still. */
function withoutToday({ sales, grosssales, money, numbers, ...lasting }: KnownCounts): KnownCounts {
  // Names the four daily figures only to drop them; a new daily figure has to be added to that
  // pattern, or yesterday's value stays on the screen.
  return lasting;
}

const filmsOf = (told?: Replies["/index/getVideo"]): Film[] => (told?.isShow === 1 ? told.list : []);
/**
 * An unset or unreadable value becomes model 2.
 */
const readModel = () => (Number(getStorageSync("app_model")) === 1 ? 1 : 2);

function homeParts() {
  const counts = useAsked("/index/count", { isRemembered: true, period: () => getDateTime("nyr") });
  const assets = useAsked("/index/capital", { isRemembered: true });
  const flow = useAsked("/index/chartInOutNew", { isRemembered: true });
  const countsEye = useEye("cfg_countOpen", counts);
  const assetsEye = useEye("cfg_capitalOpen", assets);
  const knownTutorials = firstAnswer("tutorials");
  const tutorials = shallowRef(filmsOf(knownTutorials.read()));
  const curModel = ref(readModel());

  async function loadTutorials() {
    const info = (await getInfo("/index/getVideo"))?.info;
    // Without an answer the remembered tutorials stay, both in storage and on the screen.
    if (!info) return;
    knownTutorials.write(info);
    tutorials.value = filmsOf(info);
  }
  onShow(() => {
    curModel.value = readModel();
  });
  keepFresh(() => {
    countsEye.load();
    assetsEye.load();
    if (isLogin()) void flow.ask();
    void loadTutorials();
  });

  return {
    countInfo: computed((): KnownCounts => {
      if (!countsEye.isOpen.value) return noCounts;
      const known = counts.info ?? {};
      return counts.isOfNow ? known : withoutToday(known);
    }),
    countOpen: countsEye.isOpen,
    changeCountOpen: countsEye.flip,
    assets: computed((): KnownAssets => (assetsEye.isOpen.value ? (assets.info ?? {}) : noAssets)),
    capitalOpen: assetsEye.isOpen,
    changeCapitalOpen: assetsEye.flip,
    flow: computed(() => flow.info),
    /** What stands on the screen and was asked for. */
    asked: computed(() => [
      ...(countsEye.isOpen.value ? [counts] : []),
      ...(assetsEye.isOpen.value ? [assets] : []),
      flow,
    ]),
    tutorials,
    curModel,
    // Any id but 1 is read back as 2 at the next show.
    setModel(id: number) {
      curModel.value = id;
      setStorageSync("app_model", id);
      if (id === 1) setStorageSync("app_model_jj_already", 1);
    },
  };
}

export type Home = ShallowUnwrapRef<ReturnType<typeof homeParts>>;
export const useHome = (): Home => proxyRefs(homeParts());
