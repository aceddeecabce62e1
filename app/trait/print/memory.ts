import { getStorageSync, removeStorageSync, setStorageSync } from "../storage";

export interface Printer {
  deviceId: string;
  /** "" when the printer does not tell: then the first one that takes bytes. */
  serviceId: string;
  name: string;
}

/** Receipts and labels come out of printers of their own. */
export type Papers = "receipts" | "labels";
export const papersOf = (module: string): Papers => (module === "label" ? "labels" : "receipts");

const read = (key: string) => String(getStorageSync(key) || "");

/** Stands in place of an id where a classic printer is remembered. */
const CLASSIC = "888";

export function rememberedPrinter(module: string): Printer | undefined {
  const deviceId = read(`print_device_id_${module}`);
  const name = read(`print_device_name_${module}`);
  if (!deviceId || !name || deviceId === CLASSIC) return undefined;
  return { deviceId, name, serviceId: read(`print_service_id_${module}`) };
}

export function rememberPrinter(module: string, { deviceId, serviceId, name }: Printer) {
  setStorageSync(`print_device_id_${module}`, deviceId);
  setStorageSync(`print_service_id_${module}`, serviceId);
  setStorageSync(`print_device_name_${module}`, name);
  setStorageSync("print_device_id_last", deviceId);
}

export function forgetPrinter(module: string) {
  for (const key of ["print_device_id_", "print_device_name_"]) removeStorageSync(key + module);
  removeStorageSync("print_device_id_last");
}

export function rememberedClassic(module: string) {
  const address = read(`print_jd_address_${module}`);
  const name = read(`print_device_name_${module}`);
  return address && name ? { address, name } : undefined;
}

export function rememberClassic(module: string, { address, name }: { address: string; name: string }) {
  setStorageSync(`print_jd_address_${module}`, address);
  setStorageSync(`print_device_name_${module}`, name);
  setStorageSync(`print_device_id_${module}`, CLASSIC);
}

export const printerName = (module: string) => read(`print_device_name_${module}`);

/** Classic Bluetooth printers are a matter of the fast mode. */
export const isClassicMode = () =>
  (getStorageSync("printMode") || "js") === "js" && getStorageSync("printJd") === "true";
export const isCompatibleMode = () => getStorageSync("printMode") === "jr";

const paced = (key: string, usual: number) => Number(getStorageSync(key)) || usual;
/** How fast a printer is written to; a value of 0 is none. */
export const pacing = () => ({
  chunk: paced("cfg_print_writeChunk", 15),
  delay: paced("cfg_print_writeDelay", 120),
  serviceDelay: paced("cfg_print_serviceDelay", 2000),
});
