import { ref } from "vue";
import { onBack } from "@/platform/screens";
import { _cfmBack, nbWithP, takeBack, seeHandBack } from "@/trait";

export const SERIALS = "snCfgRet";
/** Until the camera opens for the next code. */
export const SCAN_PAUSE = 500;

/** The serial numbers of one line: they come through storage, are changed here and go back the same way. */
export function useSerials() {
  const codes = ref<readonly string[]>(seeHandBack(SERIALS) || []);
  /** Those that the last save of the bill was refused for. */
  const refused = new Set(takeBack("serialStatusFail") || []);
  let isChanged = false;

  onBack(() => {
    if (isChanged) void _cfmBack(true);
    return isChanged;
  });

  return {
    codes,
    refused,
    change(now: readonly string[]) {
      codes.value = now;
      isChanged = true;
    },
    leave: () => _cfmBack(isChanged),
    confirm: () => nbWithP(SERIALS, codes.value),
  };
}
