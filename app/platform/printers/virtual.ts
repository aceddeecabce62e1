import { shallowReactive } from "vue";
import { readValue, removeValue, writeValue } from "../storage";
import { PrinterFault, type Central, type FoundPrinter } from "./printer";

export interface VirtualPrinter extends FoundPrinter {
  name: string;
  /** Of a line; 0 where it prints labels. */
  columns: number;
}

const SERVICE = "000018f0-0000-1000-8000-00805f9b34fb";
const printer = (id: string, name: string, columns: number): VirtualPrinter => ({
  deviceId: `demo-${id}`,
  name,
  columns,
  uuids: [SERVICE],
});

/** They print on the screen, for whoever has no printer. The first one has the paper that receipts are laid out for. */
export const virtualPrinters = [
  printer("80", "演示打印机 80毫米", 48),
  printer("58", "演示打印机 58毫米", 32),
  printer("110", "演示打印机 110毫米", 68),
  printer("label", "演示标签打印机", 0),
];
export const isVirtual = (deviceId: string) => virtualPrinters.some((one) => one.deviceId === deviceId);

const PLAYED = "playedPrinters";
/** Where the browser reaches real printers, these are found only on request. */
export const playPrinters = (on: boolean) => (on ? writeValue(PLAYED, true) : removeValue(PLAYED));
export const playsPrinters = () => readValue(PLAYED) === true;

/** What came out of the one that printed last: all bytes since it was connected. */
export const output = shallowReactive({
  printer: undefined as VirtualPrinter | undefined,
  bytes: new Uint8Array(),
});

/** The next paper begins anew. */
export const tearOff = () => Object.assign(output, { printer: undefined, bytes: new Uint8Array() });

let current: VirtualPrinter | undefined;

export const virtualCentral: Central = {
  isOn: async () => true,
  whenOn: () => {},
  search: async (found) => virtualPrinters.forEach(found),
  connected: () => (current ? [current] : []),
  async connect(deviceId) {
    const next = virtualPrinters.find((one) => one.deviceId === deviceId);
    if (!next) throw new PrinterFault("gone");
    if (next !== current) tearOff();
    current = next;
    return deviceId;
  },
  async disconnect(deviceId) {
    if (current?.deviceId === deviceId) current = undefined;
  },
  channels: async (deviceId) => [
    {
      serviceId: SERVICE,
      characteristicId: "00002af1-0000-1000-8000-00805f9b34fb",
      canWrite: true,
      async write(bytes) {
        if (current?.deviceId !== deviceId) throw new PrinterFault("gone");
        const all = new Uint8Array(output.bytes.length + bytes.length);
        all.set(output.bytes);
        all.set(bytes, output.bytes.length);
        Object.assign(output, { printer: current, bytes: all });
      },
    },
  ],
  onLost: () => {},
};
