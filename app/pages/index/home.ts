import type { Replies } from "@contract/replies";
import type { Film } from "@contract/replies/home";
import { proxyRefs, ref, shallowRef, type ShallowUnwrapRef } from "vue";
import { keepFresh, onShow } from "@/platform/screens";
import { getInfo, getStorageSync, isLogin, firstAnswer, setStorageSync } from "@/trait";
import { noAssets, noCounts } from "./figures";

type Flow = Replies["/index/chartInOutNew"];
const WEEK = 7;
const noFlow: Flow = {
  date: Array.from({ length: WEEK }, () => "*号"),
  in: Array.from({ length: WEEK }, () => 0),
  out: Array.from({ length: WEEK }, () => 0),
  day: WEEK,
};

/** Figures behind an eye: closed, nothing is asked for, and an answer that was still on its way is dropped. */
function useSwitched<Path extends "/index/count" | "/index/capital", Values extends object>(
  key: string,
  path: Path,
  none: Values,
  take: (info: Replies[Path]) => Values,
) {
  const values = shallowRef(none);
  const isOpen = ref(getStorageSync(key) !== "false");
  let asked = 0;
  async function load() {
    const ask = ++asked;
    isOpen.value = getStorageSync(key) !== "false";
    if (!isOpen.value) return void (values.value = none);
    const info = isLogin() && (await getInfo(path))?.info;
    if (info && ask === asked) values.value = take(info);
  }
  return {
    values,
    isOpen,
    load,
    flip() {
      setStorageSync(key, getStorageSync(key) === "false" ? "true" : "false");
      return load();
    },
  };
}

const filmsOf = (told?: Replies["/index/getVideo"]): Film[] => (told?.isShow === 1 ? told.list : []);
const readModel = () => (Number(getStorageSync("app_model")) === 1 ? 1 : 2);

function homeParts() {
  const counts = useSwitched("cfg_countOpen", "/index/count", noCounts, (info) => info);
  const assets = useSwitched("cfg_capitalOpen", "/index/capital", noAssets, (info) => ({
    totalmoney: info.totalmoney,
    accountAmt: Number(info.accountAmt),
    productAmt: Number(info.productAmt),
    receiveAmt: Number(info.receiveAmt),
    repayAmt: Number(info.repayAmt),
  }));
  const flow = shallowRef(noFlow);
  const knownTutorials = firstAnswer("tutorials");
  const tutorials = shallowRef(filmsOf(knownTutorials.read()));
  const curModel = ref(readModel());

  async function loadFlow() {
    const info = isLogin() && (await getInfo("/index/chartInOutNew"))?.info;
    if (info) flow.value = info;
  }
  async function loadTutorials() {
    const info = (await getInfo("/index/getVideo"))?.info;
    if (!info) return;
    knownTutorials.write(info);
    tutorials.value = filmsOf(info);
  }
  onShow(() => void (curModel.value = readModel()));
  keepFresh(() => {
    void counts.load();
    void assets.load();
    void loadFlow();
    void loadTutorials();
  });

  return {
    countInfo: counts.values,
    countOpen: counts.isOpen,
    changeCountOpen: counts.flip,
    assets: assets.values,
    capitalOpen: assets.isOpen,
    changeCapitalOpen: assets.flip,
    flow,
    tutorials,
    curModel,
    setModel(id: number) {
      curModel.value = id;
      setStorageSync("app_model", id);
      if (id === 1) setStorageSync("app_model_jj_already", 1);
    },
  };
}

export type Home = ShallowUnwrapRef<ReturnType<typeof homeParts>>;
export const useHome = (): Home => proxyRefs(homeParts());
