import { isReceiptKind, type ReceiptKind } from "@contract/receipt/fields";
import { receiptBuffer, testBuffer } from "@contract/receipt/receipt";
import { classicPrinters } from "@/platform/printers";
import { getDateTime } from "../dateTime";
import { _err } from "../feedback";
import { jump } from "../navigation";
import { getInfo } from "../request";
import { asJob, initWriteEnv, isWriting, printerLink, tellFault, writeBuffer, WRITING } from "./ble";
import { isClassicMode, rememberedClassic, rememberedPrinter } from "./memory";

const parts = {
  sale: "prints",
  reSale: "prints_re_sale",
  purchase: "prints_purchase",
} as const satisfies Record<ReceiptKind, string>;
/** Segment of the server's paths for a kind's receipts. */
export const getLinkPart = (kind: ReceiptKind) => parts[kind];

/** A saved bill, or a test. */
interface Wanted {
  module: string;
  id: string;
  isTest?: boolean;
}

/** The bytes of a receipt; undefined once the person has been told why there are none. */
export async function getBuffer({ module, id, isTest }: Wanted): Promise<Uint8Array | undefined> {
  if (!isReceiptKind(module)) return void _err("异常错误请检查");
  const part = getLinkPart(module);
  const [settings, bill] = await Promise.all([
    getInfo(`/${part}/getSet`, { isImgStr: isTest ? 0 : 1 }),
    isTest ? undefined : getInfo(`/${part}/getData`, { id }),
  ]);
  if (!settings) return undefined;
  if (isTest) return testBuffer(module, settings.info);
  return bill && receiptBuffer(module, settings.info, bill.info, getDateTime("nyrsf"));
}

const NO_PRINTER = "请先连接打印机";
const CONNECT_FAILED = "打印机自动连接失败，请重新选择打印机";

/** Opens where a printer for these papers is chosen. That lets go of the one before, so a paper is finished first. */
export function choosePrinter(module: string) {
  if (isWriting()) return _err("打印中，请稍候");
  jump("nt", isClassicMode() ? "/pagesBase/print/machineJd" : "/pagesBase/print/machine", { module });
}

function askForPrinter(module: string) {
  _err(NO_PRINTER);
  choosePrinter(module);
}

async function sendClassic(bytes: Uint8Array): Promise<boolean> {
  printerLink.busy = WRITING;
  try {
    await classicPrinters().send(Uint8Array.from(bytes));
    return true;
  } catch (error) {
    tellFault(error, "打印失败请稍后重试");
    return false;
  }
}

/**
 * Prints on the printer that is remembered for such papers, or sends the person to choose one. The printer comes first:
 * a browser lets us reach for it only shortly after a tap. true once all of it is on paper.
 */
export const printBuffer = (module: string, build: () => Promise<Uint8Array | undefined>, paper?: string) =>
  asJob(async () => {
    const isClassic = isClassicMode();
    const printer = rememberedPrinter(module);
    const isReady = isClassic ? rememberedClassic(module) && (await classicPrinters().reconnect()) : printer;
    if (!isReady) {
      askForPrinter(module);
      return false;
    }
    if (!isClassic && !(await initWriteEnv(printer!, CONNECT_FAILED, module))) return false;
    const bytes = await build();
    if (!bytes) return false;
    return isClassic ? sendClassic(bytes) : writeBuffer(bytes);
  }, paper);

export const paperOf = ({ module, id, isTest }: Wanted) => (isTest || !id ? "" : `${module} ${id}`);
export const printDirect = (wanted: Wanted) => printBuffer(wanted.module, () => getBuffer(wanted), paperOf(wanted));
