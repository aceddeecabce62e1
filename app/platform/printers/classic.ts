import { nanoid } from "nanoid";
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

/** One printer is connected at most. What fails throws a `PrinterFault`. */
interface ClassicService {
  search: (found: (printer: ClassicPrinter, isPicked?: true) => void) => Promise<void>;
  /** Gives where this very printer takes bytes. */
  connect: (address: string) => Promise<(bytes: Uint8Array) => Promise<void>>;
  disconnect: () => Promise<void>;
}

/** Serial port over Bluetooth, the service that all these printers have. */
const SERIAL_PORT = "00001101-0000-1000-8000-00805f9b34fb";

const serial = () => (globalThis.navigator as { serial?: Serial } | undefined)?.serial;

/** What the person has chosen since the page was loaded. The browser tells no addresses, so these are our own. */
const chosen = new Map<string, Port>();
function addressOf(port: Port): string {
  const known = [...chosen].find(([, one]) => one === port);
  if (known) return known[0];
  const address = `serial-${nanoid()}`;
  chosen.set(address, port);
  return address;
}

async function find(address: string): Promise<Port> {
  const port = chosen.get(address);
  if (port) return port;
  // An address from before a reload can only mean the one port that there is, unless that was chosen for other papers.
  const [only, ...others] = (await serial()?.getPorts()) ?? [];
  if (!only || others.length || [...chosen.values()].includes(only)) throw new PrinterFault("gone", "unknown port");
  return only;
}

/** The one in use. */
let current: Port | undefined;
const heardLoss = ({ target }: Event) => {
  current = target === current ? undefined : current;
};

async function close(port: Port | undefined) {
  if (port === current) current = undefined;
  await port?.close().catch(() => {});
}

async function open(port: Port) {
  if (port === current && port.writable) return;
  await close(current);
  // A printer that went away leaves its port open, and an open one is not opened again.
  await close(port);
  try {
    await answered(port.open({ baudRate: 9600 }));
    port.addEventListener("disconnect", heardLoss);
    current = port;
  } catch (error) {
    void close(port);
    throw new PrinterFault("gone", error);
  }
}

async function write(port: Port, bytes: Uint8Array) {
  const writer = port.writable?.getWriter();
  if (!writer) throw new PrinterFault("gone");
  try {
    await writer.write(bytes);
    writer.releaseLock();
  } catch (error) {
    writer.releaseLock();
    await close(port);
    throw new PrinterFault("gone", error);
  }
}

const real: ClassicService = {
  async search(found) {
    try {
      const options = {
        allowedBluetoothServiceClassIds: [SERIAL_PORT],
        filters: [{ bluetoothServiceClassId: SERIAL_PORT }],
      };
      found({ name: "", address: addressOf(await serial()!.requestPort(options)) }, true);
    } catch (error) {
      throw new PrinterFault((error as Error).name === "SecurityError" ? "tap" : "closed", error);
    }
  },
  async connect(address) {
    const port = await find(address);
    await open(port);
    return (bytes) => write(port, bytes);
  },
  disconnect: () => close(current),
};

const virtual: ClassicService = {
  search: async (found) => virtualPrinters.forEach(({ deviceId, name }) => found({ address: deviceId, name })),
  async connect(address) {
    const [channel] = await virtualCentral.channels(await virtualCentral.connect(address, ""));
    return (bytes) => channel!.write(Uint8Array.from(bytes));
  },
  async disconnect() {
    for (const { deviceId } of virtualCentral.connected()) await virtualCentral.disconnect(deviceId);
  },
};

export const hasClassic = () => !!serial();
export const classicPrinters = () => (hasClassic() && !playsPrinters() ? real : virtual);
