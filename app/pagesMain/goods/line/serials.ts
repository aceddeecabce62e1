import { computed, ref } from "vue";
import { askBeforeBack, keepForm, nbWithP, takeBack, seeHandBack } from "@/trait";

export const SERIALS = "snCfgRet";
/** Until the camera opens for the next code. */
export const SCAN_PAUSE = 500;

/** The serial numbers of one line: they come through storage, are changed here and go back the same way. */
export function useSerials() {
  const codes = ref<readonly string[]>(seeHandBack(SERIALS) || []);
  /** Those that the last save of the bill was refused for. */
  const failed = ref(takeBack("serialStatusFail") ?? []);
  const refused = computed(() => new Set(failed.value));
  const isChanged = ref(false);
  keepForm({ codes, failed, isChanged }, codes.value);

  askBeforeBack(() => isChanged.value);

  return {
    codes,
    refused,
    change(now: readonly string[]) {
      codes.value = now;
      isChanged.value = true;
    },
    confirm: () => nbWithP(SERIALS, codes.value),
  };
}
