import { proxyRefs, ref, shallowRef, type ShallowUnwrapRef } from "vue";
import { getInfo, type Named } from "@/trait";

/** The tree of goods classes: its top level, and the way down to the chosen one. */
function classParts(changed: (id: Named["id"]) => void) {
  /** Not known before the server has told. */
  const classList = shallowRef<Named[]>();
  const classSecondList = shallowRef<Named[]>([]);
  const crumbArr = shallowRef<Named[]>([]);
  const classCur = ref<Named["id"]>(0);

  async function initClass() {
    const reply = await getInfo("/goods_class/allTopEst");
    if (reply) classList.value = reply.info;
  }
  async function getChildClass(pid: Named["id"]) {
    const reply = await getInfo("/goods_class/getChild", { pid });
    if (!reply || classCur.value !== pid) return;
    classSecondList.value = reply.info.list;
    crumbArr.value = reply.info.crumb;
  }
  function changeClass({ id }: Named) {
    classCur.value = id;
    changed(id);
    void getChildClass(id);
  }
  function clearClass() {
    classCur.value = 0;
    classSecondList.value = [];
    crumbArr.value = [];
  }
  /** A second tap on the marked class leaves it: all goods are there again. */
  function toggleClass(entry: Named) {
    if (String(classCur.value) !== String(entry.id)) return changeClass(entry);
    clearClass();
    changed("");
  }
  /** The top class on the way to the chosen one stays marked. */
  const isOnWay = ({ id }: Named) => [classCur.value, crumbArr.value[0]?.id].some((way) => String(way) === String(id));

  void initClass();
  return { classList, classSecondList, crumbArr, classCur, initClass, changeClass, toggleClass, clearClass, isOnWay };
}
export type Classes = ShallowUnwrapRef<ReturnType<typeof classParts>>;

export const useClasses = (changed: (id: Named["id"]) => void): Classes => proxyRefs(classParts(changed));
