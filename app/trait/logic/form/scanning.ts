import { reactive, watch } from "vue";
import { onShow, stack, whileHere } from "@/platform/screens";
import { _alert, _hideLoading } from "../../feedback";
import { holdSaves } from "../../openQuestions";
import { _scan, type ScanOptions } from "../../scanner";
import { getStorageSync } from "../../storage";
import type { Cart } from "./cart";
import { keepPart } from "../../drafts";
import { canChange, isPlaced, isThere, type Placed } from "./openers";

/** "refused" once the user has been told why, "elsewhere" when another screen goes on with it. */
export type Taken = "added" | "refused" | "elsewhere";

/** What a kind of form does with codes. */
interface CodeSteps<Answer> {
  /** The user is told what the form lacks before goods can be scanned. */
  mayScan: () => boolean;
  /** What the code stands for; undefined once the user has been told why nobody knows. */
  find: (code: string) => Promise<Answer | undefined>;
  take: (found: Answer, code: string) => Taken;
  sounds?: ScanOptions;
}

const PAUSE = 500;

/** Brings scanned codes into a form: none is lost on the way, and none is seen there that is not saved. */
export function useScanning<Answer>(
  form: Placed,
  field: Cart["warehouseField"],
  { mayScan, find, take, sounds }: CodeSteps<Answer>,
) {
  /** Answered while another screen stood on top, which may put its own lines over those of the form. */
  const heard = keepPart(`heard:${field}`, reactive({ codes: [] as { code: string; found: Answer }[] }));
  function takeHeard() {
    if (!canChange(form) || stack.top() !== form.screen) return;
    for (const { code, found } of heard.codes.splice(0)) take(found as Answer, code);
  }
  onShow(takeHeard);
  watch(() => form.state, takeHeard, { flush: "post" });

  const late: string[] = [];
  /** Not as a passing message: the outcome of the save would stand in its place at once. */
  async function refuse(code: string) {
    late.push(code);
    _hideLoading(); // it would stand over the words
    if (await _alert(`单据已在保存，没有加入刚扫的商品：${late.join("、")}`)) late.length = 0;
  }

  /** false when the code has not come into the form. */
  async function bring(code: string, goesOn: boolean): Promise<boolean> {
    if (!(await isPlaced(form, field)) || !mayScan()) return false;
    const found = await find(code);
    if (!found || !(await isThere(form))) return false;
    if (stack.top() !== form.screen) {
      heard.codes.push({ code, found } as (typeof heard.codes)[number]);
      return true;
    }
    const taken = take(found, code);
    if (taken !== "elsewhere" && goesOn && getStorageSync("scanOneByOne") === "true") {
      whileHere(PAUSE, scanCode, form.screen);
    }
    return taken === "added";
  }

  async function scanCodeMain(code: string, autoRescan: boolean) {
    if (form.isSaving() || form.isSaved) return refuse(code);
    const coming = bring(code, autoRescan);
    holdSaves(coming, form.screen);
    await coming;
  }
  async function scanCode(autoRescan = true) {
    if (form.isSaving() || !(await isPlaced(form, field)) || !mayScan()) return;
    const code = await _scan(sounds);
    if (code) await scanCodeMain(code, autoRescan);
  }
  return { scanCode, scanCodeMain };
}
