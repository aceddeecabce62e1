import { billFacts, type BillKind } from "@contract/bills";
import { isReceiptKind, type ReceiptKind } from "@contract/receipt/fields";
import { cfgRequest } from "@/config/app";
import { saveFile } from "@/platform/files";
import { createOnce } from "@/platform/screens";
import { downFile } from "./download";
import { _err, _loading } from "./feedback";
import { isCanPurchasePrint } from "./logic/global";
import { asAddress, jump } from "./navigation";
import { isCompatibleMode } from "./print/memory";
import { getFullLink, getInfo, type Params } from "./request";
import { getStorageSync, setStorageSync } from "./storage";
import { toWebWithSign } from "./webPage";

/** What the server puts on paper: bills, the sales of a customer ("dz"), and a customer's whole account ("dzNew"). */
export type PaperKind = BillKind | "dz" | "dzNew";
export interface SavedBill {
  module: BillKind;
  id: string | number;
  number: string;
}

const noTemplate = () => _err("请先到电脑端维护模板");

const templateKey = (kind: PaperKind) => `cfg_print_${kind}_tpl`;
/** Chosen on this phone; "" for the company's usual one. */
export const chosenTemplate = (kind: PaperKind) => String(getStorageSync(templateKey(kind)) || "");
export const chooseTemplate = (kind: PaperKind, id: string) => setStorageSync(templateKey(kind), id);

/** The company has its papers drawn by templates. */
export const isPrintsNew = () => String(getStorageSync("isPrintsNew")) === "1";

const stayInside = new Set<BillKind>(["writeoff", "packdis", "otGather", "otPayment"]);
/** Sales and returns have papers that need no template, too. */
const hasPlainPaper = (kind: string) => kind === "sale" || kind === "reSale";
export const canShare = (kind: BillKind) => hasPlainPaper(kind) || (isPrintsNew() && !stayInside.has(kind));
export const canPrint = (kind: string): kind is ReceiptKind =>
  isReceiptKind(kind) && (kind !== "purchase" || isCanPurchasePrint());

/** undefined once the user has been told why nobody knows. */
export async function hasTemplate(type: string): Promise<boolean | undefined> {
  const reply = await getInfo("/prints_new/isCanDown", { type }, { loading: "处理中" });
  return reply && reply.info === "y";
}

export function byTemplate(kind: PaperKind, params: Params) {
  const tplId = chosenTemplate(kind);
  return getFullLink("/prints_new/downPdf", { type: kind, ...(tplId && { tplId }), ...params });
}
export const plainPaper = ({ module, id }: Pick<SavedBill, "module" | "id">, params: Params = {}) =>
  getFullLink(`/${billFacts(module).serverModule}/getPdf`, { id, ...params });

/** For one paper at a time: who taps again while it is made would get it twice. */
export const onePaper = createOnce();

async function savePdf(link: string, name: string) {
  _loading("下载中");
  const { file, fault } = await downFile(link);
  if (file) saveFile(file, `${name}.pdf`);
  else _err(fault || "pdf下载失败请稍后重试");
}

/** `isPlain`: where no template is kept, the plain paper serves. */
export const downloadBill = (bill: SavedBill, isPlain = hasPlainPaper(bill.module)) =>
  onePaper(async () => {
    const { module, id, number } = bill;
    const name = `${billFacts(module).title}-${number}`;
    const isKept = isPrintsNew() ? await hasTemplate(module) : false;
    if (isKept === undefined) return;
    if (isKept) return savePdf(byTemplate(module, { id }), name);
    if (isPlain || !isPrintsNew()) return savePdf(plainPaper(bill), name);
    noTemplate();
  });

export const toBillPicture = ({ module, id }: SavedBill, isTt: 0 | 1) =>
  jump("nt", "/pagesOther/share/img", { module, id, isTt });

/** The picture of a bill, to look at and send. */
export const shareBillPicture = (bill: SavedBill) =>
  onePaper(async () => {
    const isKept = await hasTemplate(bill.module);
    if (isKept === undefined) return;
    if (isKept) toBillPicture(bill, 0);
    else if (hasPlainPaper(bill.module)) toBillPicture(bill, 1);
    else noTemplate();
  });

/** What a statement is about, as one word that survives any address. Its letters are those of UTF-8. */
export function packStatement(filters: Params): string {
  const bytes = new TextEncoder().encode(JSON.stringify(filters));
  return encodeURIComponent(btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join("")));
}

export const downloadStatement = (kind: "dz" | "dzNew", dzParams: string) =>
  onePaper(() => savePdf(byTemplate(kind, { id: 1, dzParams }), "对账单"));

export const shareStatementPicture = (kind: "dz" | "dzNew", dzParams: string) =>
  onePaper(async () => {
    const isKept = await hasTemplate(kind);
    if (isKept) jump("nt", "/pagesOther/share/img", { module: kind, id: 1, isTt: 0, dzParams });
    else if (isKept === false) noTemplate();
  });

export const toPrintSet = (module: BillKind) => void jump("nt", asAddress(`/pagesBase/print/${module}Set`));
export const printReceipt = ({ module, id }: SavedBill) =>
  jump("nt", isCompatibleMode() ? "/pagesBase/print/connect" : "/pagesBase/print/new", { module, id });

/** The bill comes out of the printer that the shop's computer, or this phone, prints with. */
export const printRemotely = ({ module, id }: SavedBill) =>
  onePaper(async () => {
    const opened = await getInfo("/socket_io/getPrintsRemoteStr");
    if (!opened) return;
    const { str, remoteDomain = cfgRequest.remoteDomain } = opened.info;
    toWebWithSign(
      "远程打印",
      "/socket_io/printsRemote",
      { id, str, type: billFacts(module).serverModule },
      remoteDomain,
    );
  });
