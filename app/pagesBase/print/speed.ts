import { ref } from "vue";
import { _act, getStorageSync, setStorageSync } from "@/trait";

/** Bytes in one piece. More of them at once are faster, but not every printer keeps up. */
const speeds = { "100bps": 15, "250bps": 32, "500bps": 64, "1000bps": 128, "2000bps": 256, "4000bps": 512 };
const HINT = "提示：部分手机设置过高可能会出现小票打印异常，请适当调节速率，并不是越高越好。";

/** A setting of this phone, for all its printers. */
export function useSpeed() {
  const speed = ref(String(getStorageSync("cfg_print_speed") || "100bps"));
  async function openSpeedMenu() {
    const chosen = await _act([...Object.keys(speeds), HINT], [...Object.values(speeds), 0]);
    if (!chosen?.value) return;
    speed.value = chosen.label;
    setStorageSync("cfg_print_speed", chosen.label);
    setStorageSync("cfg_print_writeChunk", chosen.value);
  }
  return { speed, openSpeedMenu };
}
