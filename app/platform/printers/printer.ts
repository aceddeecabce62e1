/** A printer as a search finds it. */
export interface FoundPrinter {
  deviceId: string;
  name?: string;
  localName?: string;
  /** Services that it tells of before it is connected. */
  uuids?: readonly string[];
  /** The person has chosen it already, in the browser's own list. */
  isPicked?: true;
}

/** Where a connected printer takes bytes. */
export interface Channel {
  serviceId: string;
  characteristicId: string;
  canWrite: boolean;
  /** One at a time; resolves once the printer has taken them. */
  write: (bytes: Uint8Array<ArrayBuffer>) => Promise<void>;
}

/**
 * off: no Bluetooth, or it is switched off. tap: the browser shows its list only after a tap. closed: it was closed
 * without a choice. gone: out of reach, or lost.
 */
export type FaultReason = "off" | "tap" | "closed" | "gone";

export class PrinterFault extends Error {
  constructor(
    readonly reason: FaultReason,
    /** What the browser said, for whoever looks into it. */
    cause?: unknown,
  ) {
    super(reason, { cause });
  }
}

export const PATIENCE = 10_000;

/** Each ends the wait for one answer. */
const waiting = new Set<() => void>();

/** A printer that sleeps or is out of reach may never answer, and all others would wait behind it. */
export async function answered<T>(question: Promise<T>): Promise<T> {
  let giveUp = () => {};
  const silence = new Promise<never>((_, fail) => {
    giveUp = () => fail(new PrinterFault("gone", "no answer"));
  });
  const end = setTimeout(giveUp, PATIENCE);
  waiting.add(giveUp);
  try {
    return await Promise.race([question, silence]);
  } finally {
    clearTimeout(end);
    waiting.delete(giveUp);
  }
}

/** Nobody needs the answers any more that are still awaited. */
export const stopWaiting = () => waiting.forEach((giveUp) => giveUp());

/** Finds printers and connects them. What fails throws a `PrinterFault`. */
export interface Central {
  isOn: () => Promise<boolean>;
  /** Runs once, when Bluetooth has been switched on. */
  whenOn: (then: () => void) => void;
  /** Resolves when nothing more will be found. */
  search: (found: (printer: FoundPrinter) => void) => Promise<void>;
  /** What this page has connected. */
  connected: () => FoundPrinter[];
  /** Gives the id that the printer goes by from now on. */
  connect: (deviceId: string, name: string) => Promise<string>;
  disconnect: (deviceId: string) => Promise<void>;
  /** Of its primary services. */
  channels: (deviceId: string) => Promise<Channel[]>;
  /** Called when a printer is lost, not when it was disconnected. */
  onLost: (lost: (deviceId: string) => void) => void;
}
