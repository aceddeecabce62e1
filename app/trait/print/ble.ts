import { shallowReactive } from "vue";
import { keepAwake } from "@/platform/awake";
import { PrinterFault, printers, type Channel, type FaultReason } from "@/platform/printers";
import { stack } from "@/platform/screens";
import { _alert, _err } from "../feedback";
import { recordLog } from "../logic/global/lookups";
import { pacing, rememberPrinter, type Printer } from "./memory";

/** The application has one printer connected at most, and writes one job at a time. */
export const printerLink = shallowReactive({
  connected: false,
  deviceId: "",
  name: "",
  /** What is being done now; "" while nothing is. */
  busy: "",
  /** Which paper it is done for. */
  paper: "",
});
let channel: Channel | undefined;

export const WRITING = "打印中";
/** Bytes are on their way: whoever lets the printer go now tears the paper. */
export const isWriting = () => printerLink.busy.startsWith(WRITING);

function clear() {
  channel = undefined;
  Object.assign(printerLink, { connected: false, deviceId: "", name: "" });
}

const LOST = "蓝牙连接已断开";
const isPrinting = () => !!stack.top()?.address.startsWith("/pagesBase/print/");
printers.onLost((deviceId) => {
  if (deviceId !== printerLink.deviceId) return;
  clear();
  // A job that breaks off tells it itself; a printer that falls asleep later disturbs nobody.
  if (!printerLink.busy && isPrinting()) void _alert(LOST, "错误提示");
});

const faultTexts: Partial<Record<FaultReason, string>> = {
  tap: "请再点一次，以打开打印机列表",
  closed: "未选择打印机",
};

/** One sentence on why there is no printer; what the browser said goes to the server's log. */
export function tellFault(error: unknown, otherwise = "链接失败请稍后重试") {
  const reason = error instanceof PrinterFault ? error.reason : "gone";
  if (reason === "gone") recordLog(`createBLEConnection错误：${String((error as Error).cause ?? error)}`);
  if (reason === "off") void _alert("未找到蓝牙设备, 请打开蓝牙后重试。", "错误提示");
  else _err(faultTexts[reason] ?? otherwise);
}

/** Who connects waits until the one before has been let go. */
let turn: Promise<unknown> = Promise.resolve();
function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const done = turn.then(work);
  turn = done.catch(() => {});
  return done;
}

const dropOthers = async (deviceId?: string) => {
  for (const other of printers.connected()) {
    if (other.deviceId !== deviceId) await printers.disconnect(other.deviceId);
  }
};

export const closeBLEConnection = () =>
  inTurn(async () => {
    await dropOthers();
    clear();
  });

const isConnected = (deviceId: string) => printers.connected().some((one) => one.deviceId === deviceId);

/** Makes sure that this very printer is connected. Throws a `PrinterFault`. */
export const connectPrinter = (printer: Printer): Promise<{ printer: Printer; isNew: boolean }> =>
  inTurn(async () => {
    await dropOthers(printer.deviceId);
    const isNew = !isConnected(printer.deviceId);
    if (isNew) clear();
    // After a reload the browser may give the same printer another id.
    const deviceId = isNew ? await printers.connect(printer.deviceId, printer.name) : printer.deviceId;
    Object.assign(printerLink, { connected: true, deviceId, name: printer.name });
    return { printer: { ...printer, deviceId }, isNew };
  });

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

/** Connects the printer where needed and finds where it takes bytes. false once the person has been told why not. */
export async function initWriteEnv(printer: Printer, errText: string, module?: string): Promise<boolean> {
  try {
    const link = await connectPrinter(printer);
    if (module) rememberPrinter(module, link.printer);
    if (link.isNew) await pause(pacing().serviceDelay);
    const { deviceId, serviceId } = link.printer;
    channel ??= (await printers.channels(deviceId)).find(
      (one) => one.canWrite && (!serviceId || one.serviceId === serviceId),
    );
    if (!channel) _err(errText);
    return !!channel;
  } catch (error) {
    tellFault(error, errText);
    await closeBLEConnection();
    return false;
  }
}

/**
 * Writes a job in pieces: each at its time, but never before the printer has taken the one before. The first that fails
 * ends the job.
 */
export async function writeBuffer(bytes: Uint8Array): Promise<boolean> {
  const to = channel;
  if (!to || !bytes.length) {
    _err("异常错误请检查");
    return false;
  }
  const { chunk, delay } = pacing();
  const start = Date.now();
  try {
    await keepAwake(async () => {
      for (let at = 0; at < bytes.length; at += chunk) {
        printerLink.busy = `${WRITING} ${Math.floor((at / bytes.length) * 100)}%`;
        const wait = start + (at / chunk) * delay - Date.now();
        if (wait > 0) await pause(wait);
        await to.write(bytes.slice(at, at + chunk));
      }
    });
    return true;
  } catch (error) {
    recordLog(`writeBLECharacteristicValue错误：${String((error as Error).cause ?? error)}`);
    _err("打印失败请稍后重试");
    // The next job begins with a fresh connection.
    await closeBLEConnection();
    return false;
  }
}

let lastJob: Promise<unknown> = Promise.resolve();

/** One job at a time: a further tap while one runs does nothing. Gives what came of it, or undefined. */
export async function asJob<T>(work: () => Promise<T>, paper = ""): Promise<T | undefined> {
  if (printerLink.busy) return undefined;
  Object.assign(printerLink, { busy: "处理中", paper });
  const job = work().finally(() => Object.assign(printerLink, { busy: "", paper: "" }));
  lastJob = job.catch(() => {});
  return job;
}

/** What a screen prints without a tap comes after a job that still runs; false when that one is the same paper. */
export async function afterJob(paper: string): Promise<boolean> {
  while (printerLink.busy) {
    if (paper && printerLink.paper === paper) return false;
    await lastJob;
  }
  return true;
}
