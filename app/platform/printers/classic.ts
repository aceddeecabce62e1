import { PrinterFault } from "./printer";
import { playsPrinters, virtualCentral, virtualPrinters } from "./virtual";

/** A printer with classic Bluetooth, paired in the phone's settings. */
export interface ClassicPrinter {
  /** "" when it is not told. */
  name: string;
  address: string;
}

interface Port extends EventTarget {
  writable: WritableStream<Uint8Array> | null;
  open: (options: { baudRate: number }) => Promise<void>;
  close: () => Promise<void>;
}
interface Serial {
  getPorts: () => Promise<Port[]>;
  requestPort: (options: object) => Promise<Port>;
}

interface ClassicService {
  /** Those that this page may use without asking. */
  bonded: () => Promise<ClassicPrinter[]>;
  search: (found: (printer: ClassicPrinter, isPicked?: true) => void) => Promise<void>;
  connect: (address: string) => Promise<void>;
  disconnect: () => Promise<void>;
  isConnected: () => boolean;
  send: (bytes: Uint8Array<ArrayBuffer>) => Promise<void>;
}

/** Serial port over Bluetooth, the service that all these printers have. */
const SERIAL_PORT = "00001101-0000-1000-8000-00805f9b34fb";

const serial = () => (globalThis.navigator as { serial?: Serial } | undefined)?.serial;

/** The browser tells neither name nor address, so a port goes by its place. */
const ports: Port[] = [];
const asPrinter = (port: Port): ClassicPrinter => {
  if (!ports.includes(port)) ports.push(port);
  return { name: "", address: `serial-${ports.indexOf(port) + 1}` };
};
let open: Port | undefined;

const real: ClassicService = {
  bonded: async () => ((await serial()?.getPorts()) ?? []).map(asPrinter),
  async search(found) {
    try {
      const options = {
        allowedBluetoothServiceClassIds: [SERIAL_PORT],
        filters: [{ bluetoothServiceClassId: SERIAL_PORT }],
      };
      found(asPrinter(await serial()!.requestPort(options)), true);
    } catch (error) {
      throw new PrinterFault((error as Error).name === "SecurityError" ? "tap" : "closed", error);
    }
  },
  async connect(address) {
    const port = ports.find((one) => asPrinter(one).address === address);
    if (!port) throw new PrinterFault("gone");
    if (open === port) return;
    await real.disconnect();
    await port.open({ baudRate: 9600 }).catch((error) => {
      throw new PrinterFault("gone", error);
    });
    port.addEventListener("disconnect", () => (open = open === port ? undefined : open), { once: true });
    open = port;
  },
  async disconnect() {
    const port = open;
    open = undefined;
    await port?.close().catch(() => {});
  },
  isConnected: () => !!open,
  async send(bytes) {
    const writer = open?.writable?.getWriter();
    if (!writer) throw new PrinterFault("gone");
    try {
      await writer.write(bytes);
    } catch {
      open = undefined;
      throw new PrinterFault("gone");
    } finally {
      writer.releaseLock();
    }
  },
};

const asClassic = ({ deviceId, name }: (typeof virtualPrinters)[number]) => ({ address: deviceId, name });
const virtual: ClassicService = {
  bonded: async () => [],
  search: async (found) => virtualPrinters.forEach((one) => found(asClassic(one))),
  connect: async (address) => void (await virtualCentral.connect(address, "")),
  disconnect: () => virtualCentral.disconnect(""),
  isConnected: () => virtualCentral.connected().length > 0,
  send: async (bytes) => (await virtualCentral.channels(""))[0]!.write(bytes),
};

export const hasClassic = () => !!serial();
export const classicPrinters = () => (hasClassic() && !playsPrinters() ? real : virtual);
