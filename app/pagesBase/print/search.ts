/*
 * Searches for printers and collects them in a list without doubles. scan starts a search, and
 * each device found passes through take, which drops nameless ones and hands a picked one to the
 * caller. Once the screen is left, late finds and errors are ignored.
 */
import { onBeforeUnmount, ref } from "vue";
import { PrinterFault, printers, type FoundPrinter } from "@/platform/printers";
import { tellFault } from "@/trait/print/ble";
import type { Printer } from "@/trait/print/memory";

const UNKNOWN = "未知设备";

/** undefined for devices that nobody could tell apart. */
function asPrinter({ deviceId, name, localName, uuids = [] }: FoundPrinter): Printer | undefined {
  const shown = name || localName;
  // A device named 未知设备 is dropped even if it has a localName; without uuids the serviceId is "".
  return shown && name !== UNKNOWN ? { deviceId, name: shown, serviceId: uuids[0] ?? "" } : undefined;
}

/** The search for printers. What was picked in the browser's own list is handed over at once. */
export function useSearch(picked: (printer: Printer) => void) {
  const devices = ref<Printer[]>([]);
  const isScaning = ref(false);
  let isLeft = false;
  onBeforeUnmount(() => {
    isLeft = true;
  });

  function take(found: FoundPrinter) {
    const printer = asPrinter(found);
    if (!printer || isLeft) return;
    // A device may be reported again, so its entry is replaced where it stands.
    const place = devices.value.findIndex(({ deviceId }) => deviceId === printer.deviceId);
    if (place < 0) devices.value.push(printer);
    else devices.value[place] = printer;
    if (found.isPicked) picked(printer);
  }

  async function scan() {
    if (isScaning.value) return;
    isScaning.value = true;
    devices.value = [];
    try {
      await printers.search(take);
    } catch (error) {
      if (isLeft) return;
      tellFault(error);
      // With the reason "off", a new search waits for whenOn.
      if (error instanceof PrinterFault && error.reason === "off")
        printers.whenOn(() => {
          if (!isLeft) void scan();
        });
    } finally {
      isScaning.value = false;
    }
  }
  return { devices, isScaning, scan };
}
