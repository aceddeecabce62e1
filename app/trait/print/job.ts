import { shallowReactive } from "vue";
import { PrinterFault, stopWaiting } from "@/platform/printers";
import { stack } from "@/platform/screens";
import { createTurns } from "@/platform/turns";
import { _err } from "../feedback";
import { recordLog } from "../logic/global/lookups";
import { getToken } from "../storage";
import { until } from "../until";

/** One paper is printed at a time. */
export const printJob = shallowReactive({
  /** What is being done now; "" while nothing is. */
  busy: "",
  /** Which paper it is done for. */
  paper: "",
});

const WRITING = "打印中";
/** Bytes are on their way: another printer is chosen after that. */
export const isWriting = () => printJob.busy.startsWith(WRITING);
export const showWritten = (part: number) => {
  printJob.busy = `${WRITING} ${Math.floor(part * 100)}%`;
};

/** Whoever connects a printer, writes to it or lets it go waits for the one before: nobody tears another one's paper. */
const inTurn = createTurns();

let choices = 0;
/**
 * For what a person does with a printer: a job that has not begun to write then looks anew where it prints. Nobody waits
 * any longer for a printer that sleeps.
 */
export function asChoice<T>(work: () => Promise<T>): Promise<T> {
  choices++;
  stopWaiting();
  return inTurn(work);
}

const choosers = ["/pagesBase/print/machine", "/pagesBase/print/find", "/pagesBase/print/machineJd"];
/** Who is choosing has let go of the one before, and has no other one yet. */
const whenChosen = () => until(() => !choosers.includes(stack.top()?.address ?? ""));

export type Write = (bytes: Uint8Array) => Promise<void>;
/** Gives undefined once the person has been told why there is nothing to print. */
export type Build = () => Promise<Uint8Array | undefined>;

/** How a job comes to its printer. What fails throws a `PrinterFault`. */
export interface Way {
  /** Connects the printer that is chosen for such papers now. undefined when none is, and the person knows. */
  reach: () => Promise<Write | undefined>;
  tellUnreached: (error: PrinterFault) => void;
}

function tellTorn({ cause, reason }: PrinterFault) {
  recordLog(`writeBLECharacteristicValue错误：${String(cause ?? reason)}`);
  _err("打印失败请稍后重试");
}

/** A paper whose printer is changed before it is out goes on at the new one, whole, and nobody hears of the old one. */
async function run({ reach, tellUnreached }: Way, build: Build): Promise<boolean> {
  let bytes: Uint8Array | undefined;
  for (;;) {
    await whenChosen();
    printJob.busy = "处理中";
    const choice = choices;
    let complain = tellUnreached;
    try {
      // The printer comes first: a browser lets us reach for it only shortly after a tap.
      const write = await inTurn(reach);
      if (!write) return false;
      bytes ??= await build();
      const paper = bytes;
      if (!paper) return false;
      await whenChosen();
      if (choice !== choices) continue;
      complain = tellTorn;
      showWritten(0);
      await inTurn(() => write(paper));
      return true;
    } catch (error) {
      if (!(error instanceof PrinterFault)) throw error;
      await whenChosen();
      if (choice !== choices) continue;
      complain(error);
      return false;
    }
  }
}

let lastJob: Promise<boolean> = Promise.resolve(false);

/** true once all of it is on paper. A further tap while a job runs does nothing, and gives undefined. */
export async function printOn(way: Way, build: Build, paper = ""): Promise<boolean | undefined> {
  if (printJob.busy) return undefined;
  Object.assign(printJob, { busy: "处理中", paper });
  const job = run(way, build).finally(() => Object.assign(printJob, { busy: "", paper: "" }));
  lastJob = job.catch(() => false);
  return job;
}

/**
 * What a screen prints without a tap comes after a job that still runs. `begin` hears whether that one has printed the
 * same paper, and starts its own job at once: whoever waits behind it sees that.
 */
export async function afterJob(paper: string, begin: (isPrinted: boolean) => unknown) {
  const token = getToken();
  while (printJob.busy) {
    const isSame = !!paper && printJob.paper === paper;
    const isPrinted = await lastJob;
    if (isSame && isPrinted) return begin(true);
  }
  if (getToken() === token) begin(false); // nobody prints for who has logged out meanwhile
}
