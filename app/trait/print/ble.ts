import { shallowReactive } from "vue";
import { keepAwake } from "@/platform/awake";
import { PrinterFault, printers, type Channel, type FaultReason } from "@/platform/printers";
import { stack } from "@/platform/screens";
import { _alert, _err } from "../feedback";
import { recordLog } from "../logic/global/lookups";
import { asChoice, printJob, showWritten, type Write } from "./job";
import { pacing, papersOf, rememberPrinter, type Papers, type Printer } from "./memory";

interface Link {
  printer: Printer;
  /** For which it was chosen. */
  papers: ReadonlySet<Papers>;
  channel?: Channel;
}
/** The application has one printer connected at most. */
const connected = shallowReactive({ link: undefined as Link | undefined });

/** The connected printer, where it was chosen for such papers. */
export function linkedPrinter(papers: Papers): Printer | undefined {
  const { link } = connected;
  return link?.papers.has(papers) ? link.printer : undefined;
}

/** Had to make way for one that prints other papers. */
const madeWay = new Map<Papers, Printer>();
/** The printer that was chosen for such papers, and would still be connected if others had not needed theirs. */
export const printerBefore = (papers: Papers) => madeWay.get(papers);

/** For these papers another printer is chosen, or none; for others it stays the one that is connected now. */
function makeWay(papers: Papers) {
  const { link } = connected;
  for (const one of link?.papers ?? []) madeWay.set(one, link!.printer);
  madeWay.delete(papers);
}

const LOST = "蓝牙连接已断开";
const isPrinting = () => !!stack.top()?.address.startsWith("/pagesBase/print/");
printers.onLost((deviceId) => {
  if (deviceId !== connected.link?.printer.deviceId) return;
  connected.link = undefined;
  // A job that breaks off tells it itself; a printer that falls asleep later disturbs nobody.
  if (!printJob.busy && isPrinting()) void _alert(LOST, "错误提示");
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

async function disconnect(except?: string) {
  for (const { deviceId } of printers.connected()) {
    if (deviceId !== except) await printers.disconnect(deviceId);
  }
  if (connected.link?.printer.deviceId !== except) connected.link = undefined;
}
export const closeBLEConnection = (papers: Papers) =>
  asChoice(() => {
    makeWay(papers);
    return disconnect();
  });

const isConnected = (deviceId: string) => printers.connected().some((one) => one.deviceId === deviceId);

async function connect(printer: Printer, papers: Papers): Promise<{ link: Link; isNew: boolean }> {
  makeWay(papers);
  await disconnect(printer.deviceId);
  const before = connected.link;
  if (before && isConnected(printer.deviceId)) {
    const link = { ...before, papers: new Set([...before.papers, papers]) };
    connected.link = link;
    return { link, isNew: false };
  }
  // After a reload the browser may give the same printer another id.
  const deviceId = await printers.connect(printer.deviceId, printer.name);
  const link = { printer: { ...printer, deviceId }, papers: new Set([papers]) };
  connected.link = link;
  return { link, isNew: true };
}

/** A person's choice for these papers. Throws a `PrinterFault`. */
export const connectPrinter = (chosen: Printer, module: string): Promise<Printer> =>
  asChoice(async () => {
    const { printer } = (await connect(chosen, papersOf(module))).link;
    rememberPrinter(module, printer);
    return printer;
  });

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

/** In pieces: each at its time, but never before the printer has taken the one before. The first that fails ends it. */
async function writeBuffer(channel: Channel, bytes: Uint8Array) {
  const { chunk, delay } = pacing();
  const start = performance.now();
  for (let at = 0; at < bytes.length; at += chunk) {
    showWritten(at / bytes.length);
    const wait = start + (at / chunk) * delay - performance.now();
    if (wait > 0) await pause(wait);
    await channel.write(bytes.slice(at, at + chunk));
  }
}

/** What fails is let go: the next job begins with a fresh connection. */
async function orDisconnect<T>(work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    await disconnect();
    throw error;
  }
}

/** Connects this very printer where needed and finds where it takes bytes. Has its turn as part of a job or a choice. */
export const initWriteEnv = (chosen: Printer, papers: Papers): Promise<{ printer: Printer; write: Write }> =>
  orDisconnect(async () => {
    const { link, isNew } = await connect(chosen, papers);
    if (isNew) await pause(pacing().serviceDelay);
    const { deviceId, serviceId } = link.printer;
    const isOurs = (one: Channel) => one.canWrite && (!serviceId || one.serviceId === serviceId);
    const channel = link.channel ?? (await printers.channels(deviceId)).find(isOurs);
    if (!channel) throw new PrinterFault("gone", "takes no bytes");
    connected.link = { ...link, channel };
    const write: Write = (bytes) => orDisconnect(() => keepAwake(() => writeBuffer(channel, bytes)));
    return { printer: link.printer, write };
  });
