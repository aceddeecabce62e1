/*
 * Joins the Bluetooth printers and the ones on the screen into a single `Central`. Searching
 * follows the setting at the moment of the call, while calls with a device id follow that id, so a
 * connected printer stays reachable when the setting changes in between.
 */
import { bluetoothCentral, hasBluetooth } from "./bluetooth";
import type { Central } from "./printer";
import { isVirtual, playsPrinters, virtualCentral } from "./virtual";

export { hasBluetooth } from "./bluetooth";
export { classicPrinters, hasClassic, type ClassicPrinter } from "./classic";
export * from "./printer";
export { output, playPrinters, playsPrinters, tearOff, virtualPrinters, type VirtualPrinter } from "./virtual";

const found = () => (hasBluetooth() && !playsPrinters() ? bluetoothCentral : virtualCentral);
/**
 * "demo-80" goes to the virtual ones, and an id not in their list to Bluetooth.
 */
const centralOf = (deviceId: string) => (isVirtual(deviceId) ? virtualCentral : bluetoothCentral);

/** All printers that can be reached from here. */
export const printers: Central = {
  isOn: () => found().isOn(),
  whenOn: (then) => found().whenOn(then),
  search: (report) => found().search(report),
  connected: () => [...bluetoothCentral.connected(), ...virtualCentral.connected()],
  connect: (deviceId, name) => centralOf(deviceId).connect(deviceId, name),
  disconnect: (deviceId) => centralOf(deviceId).disconnect(deviceId),
  channels: (deviceId) => centralOf(deviceId).channels(deviceId),
  onLost: bluetoothCentral.onLost,
};
