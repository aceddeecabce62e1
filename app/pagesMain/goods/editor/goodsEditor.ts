import type { Replies } from "@contract/replies";
import type { PriceName } from "@contract/prices";
import { isOn } from "@contract/sysCfg";
import { proxyRefs, reactive, ref } from "vue";
import { useRecordEditor } from "@/components/record/recordEditor";
import { useQuery } from "@/platform/screens";
import {
  _err,
  _scan,
  _suc,
  codeSearch,
  decimalPrice,
  getInfo,
  followSysCfg,
  firstAnswer,
  ifCanPrintsLabelNew,
  jump,
  useFieldsCfg,
  takeBack,
} from "@/trait";
import { makeCodes } from "./codes";
import { noParts, setAt, type Draft } from "./draft";
import { holdDraft } from "./drafts";
import { emptyGoods, goods } from "./kind";
import { packGoods, unpackGoods } from "./pack";
import { setBasePrice, setUnitPrice, takeLevels } from "./prices";
import { followBuy } from "./stock";

/** Where the picks of other lists go. */
const chosen = [
  ["goodsClassChooseRet", "class"],
  ["brandChooseRet", "brand"],
  ["unitChooseRet", "unit"],
] as const;

type Grades = Replies["/goods/getGradeInfo"];

export function useGoodsEditor() {
  const { isCopy } = useQuery();

  const editor = useRecordEditor(goods, {
    start: emptyGoods,
    fromServer(info) {
      const { form, shown, parts } = unpackGoods(info);
      Object.assign(draft, parts);
      return { form: isCopy ? { ...form, id: "" } : form, shown };
    },
    beforeSave(form) {
      followBuy(draft, decimalPrice);
      Object.assign(form, packGoods(draft));
    },
    afterReset({ quality_type }) {
      Object.assign(draft, noParts());
      draft.form.quality_type = quality_type; // who enters one goods after the other counts in the same unit
    },
    onHandBack() {
      for (const [key, field] of chosen) {
        const picked = takeBack(key);
        if (picked) editor.choose(field, picked);
      }
    },
  });
  const draft: Draft = reactive({ ...noParts(), levels: [], form: editor.form, shown: editor.shown });
  holdDraft(draft);

  const fields = useFieldsCfg("goods");
  void fields.loadFieldsCfg();

  const company = followSysCfg((sysCfg) => ({
    isQuality: isOn(sysCfg.enable_quality),
    isCanQt: isOn(sysCfg.isCanQt),
    hasIntegral: !("integral_open_goods" in sysCfg) || isOn(sysCfg.integral_open_goods),
  }));
  const isCodeSearch = ref(false);
  function takeGrades({ isGrade, gradeList, isCanCodeSearch }: Grades) {
    takeLevels(draft, isOn(isGrade) ? gradeList : []);
    isCodeSearch.value = isOn(isCanCodeSearch);
  }
  const knownGrades = firstAnswer("grades");
  const start = knownGrades.read();
  if (start) takeGrades(start);
  void getInfo("/goods/getGradeInfo").then((got) => {
    if (!got) return;
    knownGrades.write(got.info);
    takeGrades(got.info);
  });

  /** Fills in what is known about a barcode. */
  async function lookUp(code: string, showTips: 1 | 2, done: string) {
    const found = await codeSearch(code, showTips);
    if (!found || draft.form.code !== code) return;
    if (!found.name) return _err("获取名称失败,可手动录入产品名", 2000);
    Object.assign(draft.form, { name: found.name, spec: found.type });
    _suc(done, 2000);
  }

  return proxyRefs({
    editor,
    draft,
    fields,
    company,
    isCodeSearch,
    isCanPrint: ifCanPrintsLabelNew(),
    title: isCopy === undefined ? editor.title : "复制商品",
    /** Of the base unit, slot 0, it flows into the others. */
    setPrice(key: PriceName, value: string, slot: number) {
      if (slot) setUnitPrice(draft, key, value, slot);
      else setBasePrice(draft, key, value);
    },
    async quickScan() {
      const code = await _scan();
      if (!code) return;
      draft.form.code = code;
      await lookUp(code, 1, "获取成功");
    },
    /** Of the base unit, slot 0, the name is looked up, too. */
    async scanCode(slot = 0) {
      const code = await _scan();
      if (!code) return;
      setAt(draft, "code", code, slot);
      if (!slot) await lookUp(code, 2, "产品名获取成功,已自动填充到产品名称里");
    },
    async createCode(slot = 0) {
      const own = draft.form.id;
      const source = own ? { code: own } : (await getInfo("/goods/createCode", { isOr: 1 }, { loading: true }))?.info;
      if (!source) return;
      makeCodes(draft, slot, source);
      _suc("生成成功");
    },
    open: (screen: "unitCfg" | "attributeChoose" | "stockCfg" | "codeCfg") =>
      jump("nt", `/pagesMain/goods/${screen}`, screen === "codeCfg" ? { id: draft.form.id } : {}),
    openPrice: (module: string) => jump("nt", "/pagesMain/goods/priceCfg", { module }),
  });
}

export type GoodsEditor = ReturnType<typeof useGoodsEditor>;
