import { billKinds, type BillLine, type PageModule } from "@contract/bills";
import { markRaw, reactive, watch } from "vue";
import { onShow, onUnload, useScreen } from "@/platform/screens";
import { getDateTime } from "../../dateTime";
import { getEditInfo } from "../../request";
import {
  getAccountState,
  getAllWare,
  getCustomerState,
  getLoginUser,
  getNumber,
  getSupplierState,
  getUpMoreInfo,
  getWareState,
  type Named,
} from "../global";
import { takeHandBack } from "./handBack";
import { cutSums, sumLines, takeLoaded, type Sums } from "./lines";
import { isBlank, isConversion, isReturnOf, loadCall, type BillSource } from "./source";

type Value = string | number;
export type Partner = "customer" | "supplier" | "account";

/** The loaded header: names the engine reads, and whatever the kind adds. */
export interface BillHeader {
  id?: Value;
  number?: string;
  time?: string;
  data?: string;
  userinfo?: Named | null;
  warehouseinfo?: Named | null;
  customerinfo?: Named | null;
  supplierinfo?: Named | null;
  accountinfo?: Named | null;
  type?: { nod: Value } | null;
  deposit?: Value;
  file?: string;
  fileThumb?: string;
  filesThumbArr?: string[];
  filesBigArr?: string[];
  version?: Value;
  [field: string]: unknown;
}
export interface BillReply {
  class: BillHeader;
  chooseList?: BillLine[];
  totalNums: Value;
  totalPrice: Value;
  shareStr?: string;
  [field: string]: unknown;
}

export interface BillOptions {
  /** Partners and accounts of which a new bill takes the only one. */
  partners: readonly Partner[];
  /** Under which the server keeps the default warehouse of this kind. */
  wareModule?: "" | "allocation" | "packdis";
  /** Goods that leave the warehouse: another one empties what was picked from its stock. */
  movesLines?: boolean;
  onLoaded?: (reply: BillReply) => void;
  onNew?: () => void;
  /** After the lines have changed their sums; exact ones. */
  onSums?: (sums: Sums) => void;
  /** After a customer was picked. */
  onCustomer?: () => void;
  /** Once a warehouse was looked for. */
  onWarehouseSet?: () => void;
}

/** The load's own writes must not set off the rules that follow the user's. */
const SETTLED = 1500;

/** As the bill before found it: a row that came late would push the others from under the thumb. */
let hasSeveralWares = false;

/** Everything a goods bill screen holds; the operations of the engine take it as their first argument. */
export function useBill(kind: PageModule, source: BillSource, options: BillOptions) {
  const { numberPrefix } = billKinds[kind];
  const code = (billKinds[kind] as { billModuleCode?: string }).billModuleCode ?? "";
  const bill = reactive({
    kind,
    /** Delayed steps of this bill end with its screen. */
    screen: markRaw(useScreen()),
    /** By which tax and price rules know its lines. */
    curModule: code,
    source,
    formData: { id: source.id ?? "", number: "", time: "", user: "", warehouse: "", data: "" } as Record<string, Value>,
    formDataDis: { user: "", warehouse: "" } as Record<string, string>,
    chooseGoodsList: [] as BillLine[],
    totalNums: 0 as Value,
    totalPrice: 0 as Value,
    /** Totals and amounts follow the lines. */
    isCanWatch: false,
    /** Lines follow the warehouse of the bill. */
    canChangeCartWare: false,
    needChooseWare: hasSeveralWares,
    isExa: false,
    isEdit: false,
    isSaved: false,
    /** A saved or converted bill that has not arrived must not be saved. */
    isReady: false,
    moreShow: true,
    depositSup: 0 as Value,
    pictures: { thumbs: [] as string[], bigs: [] as string[] },
    ...getUpMoreInfo(),
    init,
    takeNumber,
  });
  let starts = 0;
  let isLeft = false;
  onUnload(() => void (isLeft = true));

  const set = (field: string, named: Named | null | undefined) => {
    if (!named) return;
    bill.formData[field] = named.id;
    bill.formDataDis[field] = named.name;
  };
  /** Defaults arrive late; what the user has chosen meanwhile stays. */
  const preset = (field: string, named: Named | null | undefined) => void (bill.formData[field] || set(field, named));

  async function takeNumber() {
    const next = await getNumber(numberPrefix);
    if (!next || bill.formData.new_token !== undefined) return;
    bill.formData.number ||= next.number;
    bill.formData.new_token = next.newToken;
  }

  async function handleWare() {
    if (bill.formData.warehouse) bill.needChooseWare = true;
    const all = await getAllWare();
    hasSeveralWares = all?.length !== 1;
    if (all?.length === 1 && !bill.formData.warehouse) {
      bill.needChooseWare = false;
      set("warehouse", all[0]);
    } else {
      bill.needChooseWare = true;
      if (!bill.formData.warehouse) {
        const found = (await getWareState(options.wareModule))?.info;
        if (found?.id) preset("warehouse", found as Named);
      }
    }
    options.onWarehouseSet?.();
  }

  function startBlank() {
    bill.formData.time = getDateTime("nyrsfm");
    void takeNumber();
    const user = getLoginUser();
    if (user) set("user", { id: user.userId, name: user.userName });
    void handleWare();
    const states = { customer: getCustomerState, supplier: getSupplierState, account: getAccountState };
    for (const partner of options.partners) {
      void states[partner]().then((state) => Number(state?.num) === 1 && preset(partner, state?.info));
    }
    options.onNew?.();
    Object.assign(bill, { isReady: true, isCanWatch: true, canChangeCartWare: true });
  }

  function takeHeader(header: BillHeader) {
    const { formData } = bill;
    const isNew = isConversion(source) || isReturnOf(source);
    if (isNew) {
      formData.time = getDateTime("nyrsfm");
      void takeNumber();
    } else {
      Object.assign(formData, { number: header.number ?? "", time: header.time ?? "", version: header.version ?? "" });
    }
    // A conversion makes another bill: with the source's id it would write over it.
    formData.id = isConversion(source) ? "" : formData.id || header.id || "";
    set("user", header.userinfo);
    set("warehouse", header.warehouseinfo);
    for (const partner of options.partners) set(partner, header[`${partner}info`] as Named | null);
    formData.data = header.data ?? "";
    const { filesThumbArr = [], filesBigArr = [], file, fileThumb } = header;
    bill.pictures = bill.imgUpMult
      ? { thumbs: filesThumbArr, bigs: filesBigArr }
      : { thumbs: file ? [fileThumb || file] : [], bigs: file ? [file] : [] };
    bill.moreShow = bill.moreShow || !!formData.data || bill.pictures.thumbs.length > 0;
    bill.isExa = Number(header.type?.nod) === 1;
    bill.isEdit = !isConversion(source);
    if (source.sorId || source.borId) bill.depositSup = header.deposit ?? 0;
  }

  async function init() {
    if (isLeft) return;
    const start = ++starts;
    Object.assign(bill, { isReady: false, isCanWatch: false, canChangeCartWare: false });
    if (isBlank(source)) return startBlank();
    const { path, params } = loadCall(kind, bill.formData.id ? { ...source, id: String(bill.formData.id) } : source);
    const reply = (await getEditInfo<BillReply>(path, params))?.info;
    if (!reply || start !== starts) return;
    bill.chooseGoodsList = takeLoaded(reply.chooseList);
    takeHeader(reply.class);
    void handleWare();
    Object.assign(bill, { totalNums: reply.totalNums, totalPrice: reply.totalPrice, isReady: true });
    options.onLoaded?.(reply);
    const asLoaded = sumLines(code, bill.chooseGoodsList);
    setTimeout(() => {
      if (start !== starts) return;
      Object.assign(bill, { isCanWatch: true, canChangeCartWare: true });
      // Unchanged lines leave the amounts as the server sent them.
      const now = sumLines(code, bill.chooseGoodsList);
      if (now.totalNums !== asLoaded.totalNums || now.totalPrice !== asLoaded.totalPrice) followSums(now);
    }, SETTLED);
  }

  function followSums(sums: Sums) {
    if (!bill.isCanWatch) return;
    Object.assign(bill, cutSums(sums));
    if (bill.chooseGoodsList.length) options.onSums?.(sums);
  }
  watch(
    () => sumLines(code, bill.chooseGoodsList),
    (now, before) => {
      if (now.totalNums !== before.totalNums || now.totalPrice !== before.totalPrice) followSums(now);
    },
  );
  watch(
    () => [bill.formData.warehouse, bill.formDataDis.warehouse] as const,
    ([id, name]) => {
      if (!bill.canChangeCartWare) return;
      for (const line of bill.chooseGoodsList) Object.assign(line, { warehouse: id, warehouseDis: name });
    },
  );
  onShow(() => takeHandBack(bill, options));
  return bill;
}

export type Bill = ReturnType<typeof useBill>;
