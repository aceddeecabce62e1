import { isReceiptKind, type ReceiptKind } from "@contract/receipt/fields";
import { receiptBuffer, testBuffer } from "@contract/receipt/receipt";
import { classicPrinters } from "@/platform/printers";
import { stack, type Entry } from "@/platform/screens";
import { getDateTime } from "../dateTime";
import { _err } from "../feedback";
import { jump } from "../navigation";
import { getInfo } from "../request";
import { initWriteEnv, tellFault } from "./ble";
import { isWriting, printOn, type Build, type Way } from "./job";
import { isClassicMode, papersOf, rememberedClassic, rememberedPrinter, rememberPrinter } from "./memory";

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

/** Opens where a printer for these papers is chosen. That lets go of the one before, so a paper is finished first. */
export function choosePrinter(module: string) {
  if (isWriting()) return _err("打印中，请稍候");
  jump("nt", isClassicMode() ? "/pagesBase/print/machineJd" : "/pagesBase/print/machine", { module });
}

/** To the printer that is remembered for such papers. */
function rememberedWay(module: string, here: Entry | undefined): Way {
  function askForPrinter() {
    _err("请先连接打印机");
    if (stack.top() === here) choosePrinter(module);
  }
  async function reachClassic() {
    const printer = rememberedClassic(module);
    if (!printer) return void askForPrinter();
    return classicPrinters().connect(printer.address);
  }
  async function reach() {
    const remembered = rememberedPrinter(module);
    if (!remembered) return void askForPrinter();
    const { printer, write } = await initWriteEnv(remembered, papersOf(module));
    // Whoever has opened the list of printers meanwhile has forgotten this one.
    if (rememberedPrinter(module)) rememberPrinter(module, printer);
    return write;
  }
  if (isClassicMode()) return { reach: reachClassic, tellUnreached: askForPrinter };
  return { reach, tellUnreached: (error) => tellFault(error, "打印机自动连接失败，请重新选择打印机") };
}

/** Prints on the printer that is remembered for such papers, or sends who is still on this screen to choose one. */
export const printBuffer = (module: string, build: Build, paper = "", here = stack.top()) =>
  printOn(rememberedWay(module, here), build, paper);

export const paperOf = ({ module, id, isTest }: Wanted) => (isTest || !id ? "" : `${module} ${id}`);
export const printDirect = (wanted: Wanted, here: Entry) =>
  printBuffer(wanted.module, () => getBuffer(wanted), paperOf(wanted), here);
