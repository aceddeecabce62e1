import type { BillLine } from "@contract/bills";
import { computed, ref, shallowRef } from "vue";
import { useScreen } from "@/platform/screens";
import { fillIn, getInfo } from "@/trait";
import { fillLineFields, getLineRules, lastPriceDayOf, shownLineFields, type LineFieldsCfg } from "@/trait/logic/goods";
import type { Opening } from "./lineOpening";

/** What the server knows about a line when its editor opens. Each reply fills in its own part, in whatever order. */
export function useLineLookups(opening: Opening, line: BillLine) {
  const { code, chooseType, saleType, person, isPackdis, module, moduleSub } = opening;
  const screen = useScreen();
  const saved = { classId: String(line.classId ?? ""), infoId: String(line.infoId ?? "") };

  const fields = shallowRef<LineFieldsCfg>({});
  function addFields(more: LineFieldsCfg) {
    fillIn(screen, () => fillLineFields(more, line));
    fields.value = { ...fields.value, ...more };
  }

  async function loadOwnFields() {
    const { ownFields } = getLineRules(code);
    // Lines of a sale have them only on the sale itself, not in the chooser's basket.
    const owner = module === "sale" ? "sale" : ownFields !== "sale" && ownFields;
    if (!owner) return;
    const reply = await getInfo(`/${owner}/getDataStatus`, saved);
    if (reply) addFields({ dataHas: reply.info.has, dataList: reply.info.list });
  }

  const isNumsFOpen = ref(false);
  async function loadNumsF() {
    const reply = await getInfo("/sale/isMainFieldOpen", { type: code, field: "nums_f" });
    isNumsFOpen.value = reply?.info.flag === 1;
  }

  const dayOfLastPrice = ref("");
  const { unit: unitThen } = line;
  /** Another unit that is chosen since begins at a price of its own. */
  const lastPriceDay = computed(() => (line.unit === unitThen ? dayOfLastPrice.value : ""));
  async function loadLastPrice() {
    const { goods: goodsId, unit = "", warehouse } = line;
    const query = { goodsId, unit, type: chooseType, saleType, person };
    const packdis = isPackdis && { ...(warehouse && { warehouse }), isPackdis: 1 };
    const reply = await getInfo("/goods/getAllReference", { ...query, ...packdis });
    if (reply) dayOfLastPrice.value = lastPriceDayOf(reply.info, line);
  }

  async function loadFields() {
    const reply = await getInfo("/len_w/getStatus", { ...saved, module: code, moduleSub });
    if (reply) addFields(reply.info);
  }

  void loadOwnFields();
  void loadNumsF();
  void loadLastPrice();
  void loadFields();
  return { fields, shown: computed(() => shownLineFields(fields.value)), isNumsFOpen, lastPriceDay };
}
