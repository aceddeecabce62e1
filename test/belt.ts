import { readPaper, textOfPaper } from "../contract/receipt/paper";
import { page, top } from "./phone";

interface Belt {
  /** Every piece that arrived. */
  pieces: number[][];
  asked: object[];
  /** What goes wrong next. */
  fault: "" | "off" | "closed" | "write" | "gone" | "asleep";
  /** Out of reach, from so many pieces on. */
  reach: number;
  /** It takes no bytes meanwhile. */
  isHeld: boolean;
  /** How long it takes to answer when it is connected. */
  sleep: number;
  /** It is carried away while nobody prints. */
  lose: () => void;
}
declare global {
  var belt: Belt;
}

/** A printer on the belt, behind the browser's own Bluetooth: as strict as a browser is. */
export function wearPrinter() {
  globalThis.belt = { pieces: [], asked: [], fault: "", reach: Infinity, isHeld: false, sleep: 0, lose };
  function lose() {
    gatt.connected = false;
    device.dispatchEvent(new Event("gattserverdisconnected"));
  }
  const fail = (name: string) => Promise.reject(new DOMException("", name));
  const pause = () => new Promise((done) => setTimeout(done, 5));
  let isWriting = false;
  let isTapped = false; // the browser's own mark also counts what a test evaluates
  addEventListener("click", ({ isTrusted }) => void (isTapped ||= isTrusted), true);
  const characteristic = {
    uuid: "00002af1-0000-1000-8000-00805f9b34fb",
    properties: { write: true, writeWithoutResponse: true },
    async writeValueWithResponse(bytes: Uint8Array) {
      if (isWriting || bytes.length > 512) return fail("NetworkError");
      isWriting = true;
      do await pause();
      while (belt.isHeld);
      isWriting = false;
      if (belt.pieces.length >= belt.reach) {
        belt.lose();
        return fail("NetworkError");
      }
      if (belt.fault === "write" && belt.pieces.length) return fail("NetworkError");
      belt.pieces.push([...bytes]);
    },
  };
  let isAsked = false;
  const gatt = {
    connected: false,
    async connect() {
      if (belt.fault === "gone") return fail("NetworkError");
      // Whoever asks a sleeping printer waits, and all others behind him, until somebody gives up.
      isAsked ||= belt.fault === "asleep";
      if (isAsked) return new Promise<void>(() => {});
      await new Promise((done) => setTimeout(done, belt.sleep));
      gatt.connected = true;
    },
    disconnect: () => void (gatt.connected = isAsked = false),
    getPrimaryServices: async () => [
      { uuid: "18f0", isPrimary: true, getCharacteristics: async () => [characteristic] },
    ],
  };
  const device = Object.assign(new EventTarget(), { id: "belt", name: "Belt-80", gatt });
  const bluetooth = Object.assign(new EventTarget(), {
    getAvailability: async () => belt.fault !== "off",
    async requestDevice(options: object) {
      if (!isTapped) return fail("SecurityError");
      belt.asked.push(options);
      return belt.fault === "closed" ? fail("NotFoundError") : device;
    },
  });
  Object.defineProperty(navigator, "bluetooth", { value: bluetooth });
}

export const fast = { cfg_print_writeChunk: 100, cfg_print_writeDelay: 1, cfg_print_serviceDelay: 1 };
export const fault = (name: Belt["fault"]) => page.evaluate((now) => void (belt.fault = now), name);
export const takeOff = () => page.evaluate(() => belt.pieces.splice(0).flat());
export const readOff = async () => textOfPaper(readPaper(Uint8Array.from(await takeOff()), 48));
export const isIdle = () => top().getByText("直接打印").waitFor();
