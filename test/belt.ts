import { readPaper, textOfPaper } from "../contract/receipt/paper";
import { page, top } from "./phone";

/** A printer on the belt. It is reached by Bluetooth LE and by classic Bluetooth. */
interface Worn {
  /** Every piece that arrived. */
  pieces: number[][];
  isConnected: boolean;
  /** What goes wrong next; off and closed are the browser's. */
  fault: "" | "off" | "closed" | "write" | "gone" | "asleep";
  /** Out of reach, from so many pieces on. */
  reach: number;
  /** It takes no bytes meanwhile. */
  isHeld: boolean;
  /** It is connected, but does not yet say so, nor where it takes bytes. */
  isShy: boolean;
  /** How long it takes to answer when it is connected. */
  sleep: number;
  /** It is carried away while nobody prints. */
  lose: () => void;
}
declare global {
  var belt: Worn;
  /** A second printer beside that. */
  var spare: Worn;
  /** What the browser's own list was asked for, and which printer the person takes there; with "" it stays open. */
  var browserList: { asked: object[]; taken: "belt" | "spare" | "" };
}

/** Two printers behind the browser's own Bluetooth and serial ports: as strict as a browser is. */
export function wearPrinters() {
  const fail = (name: string) => Promise.reject(new DOMException("", name));
  const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));
  const never = new Promise<void>(() => {});

  /** false when the piece did not arrive. */
  async function take(printer: Worn, bytes: number[]) {
    do await pause(5);
    while (printer.isHeld);
    if (printer.pieces.length >= printer.reach) printer.lose();
    if (!printer.isConnected || (printer.fault === "write" && printer.pieces.length)) return false;
    printer.pieces.push(bytes);
    return true;
  }

  function asDevice(printer: Worn, id: string, name: string) {
    let isWriting = false;
    const characteristic = {
      uuid: "00002af1-0000-1000-8000-00805f9b34fb",
      properties: { write: true, writeWithoutResponse: true },
      async writeValueWithResponse(bytes: Uint8Array) {
        if (isWriting || bytes.length > 512) return fail("NetworkError");
        isWriting = true;
        const isTaken = await take(printer, [...bytes]);
        isWriting = false;
        return isTaken ? undefined : fail("NetworkError");
      },
    };
    let isAsked = false;
    const gatt = {
      get connected() {
        return printer.isConnected;
      },
      async connect() {
        if (printer.fault === "gone") return fail("NetworkError");
        // Whoever asks a sleeping printer waits, and all others behind him, until somebody gives up.
        isAsked ||= printer.fault === "asleep";
        if (isAsked) return never;
        await pause(printer.sleep);
        printer.isConnected = true;
      },
      disconnect: () => {
        printer.isConnected = false;
        isAsked = false;
      },
      async getPrimaryServices() {
        while (printer.isShy) await pause(5);
        if (!printer.isConnected) return fail("NetworkError");
        return [{ uuid: "18f0", isPrimary: true, getCharacteristics: async () => [characteristic] }];
      },
    };
    return Object.assign(new EventTarget(), { id, name, gatt });
  }

  /** A port as a browser keeps it: a lost one takes no bytes, and is opened again only once it was closed. */
  function asPort(printer: Worn) {
    let stream: WritableStream | null = null;
    let isOpen = false;
    const port = {
      async open() {
        if (printer.fault === "asleep") return never;
        if (isOpen) return fail("InvalidStateError");
        isOpen = true;
        printer.isConnected = true;
        while (printer.isShy) await pause(5);
        stream = new WritableStream({
          async write(bytes: Uint8Array) {
            for (let at = 0; at < bytes.length; at += 100) {
              if (!(await take(printer, Array.from(bytes.slice(at, at + 100))))) return fail("NetworkError");
            }
          },
        });
      },
      async close() {
        if (!isOpen) return fail("InvalidStateError");
        if (stream?.locked) throw new TypeError("locked");
        isOpen = false;
        printer.isConnected = false;
        stream = null;
      },
    };
    const writable = { get: () => (printer.isConnected ? stream : null) };
    return Object.defineProperty(Object.assign(new EventTarget(), port), "writable", writable);
  }

  function wear(id: string, name: string) {
    const printer: Worn = {
      pieces: [],
      isConnected: false,
      fault: "",
      reach: Infinity,
      isHeld: false,
      isShy: false,
      sleep: 0,
      lose() {
        printer.isConnected = false;
        device.dispatchEvent(new Event("gattserverdisconnected"));
      },
    };
    const device = asDevice(printer, id, name);
    return { printer, device, port: asPort(printer) };
  }
  const worn = { belt: wear("belt", "Belt-80"), spare: wear("spare", "Spare-80") };
  globalThis.belt = worn.belt.printer;
  globalThis.spare = worn.spare.printer;
  globalThis.browserList = { asked: [], taken: "belt" };

  async function pick() {
    while (!browserList.taken) await pause(5);
    return worn[browserList.taken];
  }
  let isTapped = false; // the browser's own mark also counts what a test evaluates
  addEventListener(
    "click",
    ({ isTrusted }) => {
      isTapped ||= isTrusted;
    },
    true,
  );
  const bluetooth = Object.assign(new EventTarget(), {
    getAvailability: async () => belt.fault !== "off",
    async requestDevice(options: object) {
      if (!isTapped) return fail("SecurityError");
      browserList.asked.push(options);
      return belt.fault === "closed" ? fail("NotFoundError") : (await pick()).device;
    },
  });
  const serial = {
    getPorts: async () => [worn.belt.port, worn.spare.port],
    requestPort: async () => (await pick()).port,
  };
  Object.defineProperty(navigator, "bluetooth", { value: bluetooth });
  Object.defineProperty(navigator, "serial", { value: serial });
}

export const fast = { cfg_print_writeChunk: 100, cfg_print_writeDelay: 1, cfg_print_serviceDelay: 1 };
export const fault = (name: Worn["fault"]) =>
  page.evaluate((now) => {
    belt.fault = now;
  }, name);
export const takeOff = (from: "belt" | "spare" = "belt") =>
  page.evaluate((name) => globalThis[name].pieces.splice(0).flat(), from);
export const readOff = async (from?: "belt" | "spare") =>
  textOfPaper(readPaper(Uint8Array.from(await takeOff(from)), 48));
export const isIdle = () => top().getByText("直接打印").waitFor();
