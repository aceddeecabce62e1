import { answered, PrinterFault } from "./printer";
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
  /** The one that was used last, or the only one that this page may use without asking. false when none answers. */
  reconnect: () => Promise<boolean>;
  search: (found: (printer: ClassicPrinter, isPicked?: true) => void) => Promise<void>;
  connect: (address: string) => Promise<void>;
  disconnect: () => Promise<void>;
  isConnected: () => boolean;
  send: (bytes: Uint8Array<ArrayBuffer>) => Promise<void>;
}

/** Serial port over Bluetooth, the service that all these printers have. */
const SERIAL_PORT = "00001101-0000-1000-8000-00805f9b34fb";

const serial = () => (globalThis.navigator as { serial?: Serial } | undefined)?.serial;

/** The one in use, or that was in use last. */
let current: Port | undefined;
let isOpen = false;

/** The browser tells neither name nor address, so a port goes by its place. */
const ports: Port[] = [];
function asPrinter(port: Port): ClassicPrinter {
  if (!ports.includes(port)) {
    port.addEventListener("disconnect", () => (isOpen &&= port !== current));
    ports.push(port);
  }
  return { name: "", address: `serial-${ports.indexOf(port) + 1}` };
}

const close = (port: Port) => port.close().catch(() => {});

async function open(port: Port) {
  if (port === current && real.isConnected()) return;
  // A printer that went away leaves its port open, and an open one is not opened again.
  for (const one of new Set([current ?? port, port])) await close(one);
  isOpen = false;
  try {
    await answered(port.open({ baudRate: 9600 }));
  } catch (error) {
    void close(port);
    throw new PrinterFault("gone", error);
  }
  [current, isOpen] = [port, true];
}

const real: ClassicService = {
  async reconnect() {
    const allowed = (await serial()?.getPorts()) ?? [];
    allowed.forEach(asPrinter);
    const port = current ?? (allowed.length === 1 ? allowed[0] : undefined);
    if (port) await open(port).catch(() => {});
    return real.isConnected();
  },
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
    await open(port);
  },
  async disconnect() {
    isOpen = false;
    if (current) await close(current);
  },
  isConnected: () => isOpen && !!current?.writable,
  async send(bytes) {
    const writer = real.isConnected() ? current!.writable!.getWriter() : undefined;
    if (!writer) throw new PrinterFault("gone");
    try {
      await writer.write(bytes);
      writer.releaseLock();
    } catch (error) {
      writer.releaseLock();
      await real.disconnect();
      throw new PrinterFault("gone", error);
    }
  },
};

const asClassic = ({ deviceId, name }: (typeof virtualPrinters)[number]) => ({ address: deviceId, name });
const virtual: ClassicService = {
  reconnect: async () => virtual.isConnected(),
  search: async (found) => virtualPrinters.forEach((one) => found(asClassic(one))),
  connect: async (address) => void (await virtualCentral.connect(address, "")),
  disconnect: () => virtualCentral.disconnect(""),
  isConnected: () => virtualCentral.connected().length > 0,
  send: async (bytes) => (await virtualCentral.channels(""))[0]!.write(bytes),
};

export const hasClassic = () => !!serial();
export const classicPrinters = () => (hasClassic() && !playsPrinters() ? real : virtual);
