/*
 * Reaches Bluetooth LE printers through the browser and offers them as a `Central`. Search and
 * connect both obtain a device and file it under its id, and the later calls look it up there, so
 * a printer must be connected before its channels are asked for. Errors of the browser are turned
 * into a `PrinterFault` on the way out, and a connection that breaks is told to the listeners
 * unless it was ended here.
 */
import { answered, PrinterFault, type Central, type Channel, type FaultReason, type FoundPrinter } from "./printer";

interface Characteristic {
  uuid: string;
  properties: { write: boolean; writeWithoutResponse: boolean };
  writeValueWithResponse: (bytes: BufferSource) => Promise<void>;
  writeValueWithoutResponse: (bytes: BufferSource) => Promise<void>;
}
interface Service {
  uuid: string;
  isPrimary: boolean;
  getCharacteristics: () => Promise<Characteristic[]>;
}
interface Device extends EventTarget {
  id: string;
  name?: string;
  gatt?: {
    connected: boolean;
    connect: () => Promise<unknown>;
    disconnect: () => void;
    getPrimaryServices: () => Promise<Service[]>;
  };
}
interface Bluetooth extends EventTarget {
  getAvailability: () => Promise<boolean>;
  getDevices?: () => Promise<Device[]>;
  requestDevice: (options: object) => Promise<Device>;
}

/** A browser opens only services that were named when the printer was chosen. */
const printerServices = [
  0x18f0,
  0xff00,
  0xffe0,
  0xae30,
  0xfee7,
  "49535343-fe7d-4ae5-8fa9-9fafd205e455",
  "e7810a71-73ae-499d-8c15-faa9aef0c3f2",
];

const bluetooth = () => (globalThis.navigator as { bluetooth?: Bluetooth } | undefined)?.bluetooth;
export const hasBluetooth = () => !!bluetooth();

/**
 * By the name of the browser's error; a name that is not listed counts as "gone".
 */
const reasons: Partial<Record<string, FaultReason>> = { SecurityError: "tap", NotFoundError: "closed" };
/**
 * A fault passes unchanged, so the "off" thrown in `pick` is still "off" after the catch in
 * `search` or `connect`.
 */
const faultOf = (error: unknown) =>
  error instanceof PrinterFault ? error : new PrinterFault(reasons[(error as Error).name] ?? "gone", error);

const known = new Map<string, Device>();
const losses = new Set<(deviceId: string) => void>();
/** Disconnected on purpose. */
const dropped = new Set<string>();

/**
 * Compares the object and not just the id: the same device gets one listener however often it is
 * found, and a new object for a known id gets its own.
 */
function keep(device: Device): Device {
  if (known.get(device.id) !== device) {
    device.addEventListener("gattserverdisconnected", () => {
      // `delete` gives true when the id was marked, so one mark silences one event and the next
      // loss is told again.
      if (!dropped.delete(device.id)) losses.forEach((lost) => lost(device.id));
    });
    known.set(device.id, device);
  }
  return device;
}

async function pick(filter: object): Promise<Device> {
  if (!(await bluetoothCentral.isOn())) throw new PrinterFault("off");
  return keep(await bluetooth()!.requestDevice({ ...filter, optionalServices: printerServices }));
}

/** After a reload the page knows no printer any more: the browser asks again, for this one only. */
async function find(deviceId: string, name: string): Promise<Device> {
  const device = known.get(deviceId);
  if (device) return device;
  // A browser without `getDevices`, or one where it fails, counts as allowing none, which leads to
  // the browser's list.
  const allowed =
    (await bluetooth()
      ?.getDevices?.()
      .catch(() => [])) ?? [];
  const same = allowed.find(({ id }) => id === deviceId);
  return same ? keep(same) : pick(name ? { filters: [{ name }] } : { acceptAllDevices: true });
}

const asFound = ({ id, name }: Device): FoundPrinter => ({ deviceId: id, name });

const asChannel = (service: Service, one: Characteristic): Channel => ({
  serviceId: service.uuid,
  characteristicId: one.uuid,
  canWrite: one.properties.write || one.properties.writeWithoutResponse,
  // With an answer where there is one: it tells whether the bytes arrived.
  write: (bytes) =>
    (one.properties.write ? one.writeValueWithResponse(bytes) : one.writeValueWithoutResponse(bytes)).catch((error) => {
      throw faultOf(error);
    }),
});

/** Printers with Bluetooth LE, where the browser reaches them. */
export const bluetoothCentral: Central = {
  isOn: async () =>
    (await bluetooth()
      ?.getAvailability()
      .catch(() => true)) ?? false,
  whenOn: (then) => bluetooth()?.addEventListener("availabilitychanged", then, { once: true }),
  async search(found) {
    try {
      found({ ...asFound(await pick({ acceptAllDevices: true })), isPicked: true });
    } catch (error) {
      throw faultOf(error);
    }
  },
  connected: () => [...known.values()].filter(({ gatt }) => gatt?.connected).map(asFound),
  async connect(deviceId, name) {
    try {
      const device = await find(deviceId, name);
      // A mark left over from an earlier disconnect would swallow the next real loss.
      dropped.delete(device.id);
      await answered(device.gatt!.connect()).catch((error) => {
        // The browser goes on trying otherwise, and refuses the next attempt.
        device.gatt!.disconnect();
        throw error;
      });
      // May differ from the id that was asked for, as the person can pick another device in
      // `find`.
      return device.id;
    } catch (error) {
      throw faultOf(error);
    }
  },
  async disconnect(deviceId) {
    const { gatt } = known.get(deviceId) ?? {};
    // Without a connection no event would follow to use up the mark. It is set before
    // disconnecting, so that the event finds it.
    if (!gatt?.connected) return;
    dropped.add(deviceId);
    gatt.disconnect();
  },
  async channels(deviceId) {
    try {
      // An id that is not known throws here too, and ends as "gone".
      const services = await answered(known.get(deviceId)!.gatt!.getPrimaryServices());
      const channels: Channel[] = [];
      // One question at a time: a second one would be refused.
      for (const service of services) {
        // A service that fails or stays silent adds no channels, and the others are still listed.
        const found = await answered(service.getCharacteristics()).catch(() => []);
        channels.push(...found.map((one) => asChannel(service, one)));
      }
      return channels;
    } catch (error) {
      throw faultOf(error);
    }
  },
  onLost: (lost) => void losses.add(lost),
};
