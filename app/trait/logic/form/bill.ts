import { billKind, type BillLine, type PageModule } from "@contract/bills";
import { billModule } from "@contract/codes";
import { markRaw, reactive, watch } from "vue";
import { onShow, onUnload, useQuery, useScreen } from "@/platform/screens";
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
  isCanLy,
  type Named,
} from "../global";
import { takeHandBack } from "./handBack";
import { cutSums, sumLines, takeLoaded, type Sums } from "./lines";
import { isStored, loadCall, readSource } from "./source";

type Value = string | number;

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
export function useBill(kind: PageModule, options: BillOptions = {}) {
  const { numberPrefix, billModuleCode: code = "", partner, title, titleLy } = billKind(kind);
  const source = readSource(kind, useQuery());
  const titleMain = source.made?.title ?? ((isCanLy() && titleLy) || title);
  /** Records of which a new bill takes the only one. */
  const partners = partner ? (["account", partner] as const) : [];
  const bill = reactive({
    kind,
    /** Delayed steps of this bill end with its screen. */
    screen: markRaw(useScreen()),
    /** By which tax and price rules know its lines. */
    curModule: code,
    source,
    titleMain,
    title: source.made?.title ?? `${isStored(source) ? "编辑" : "新增"}${titleMain}`,
    formData: {
      ...{ id: source.made ? "" : source.id, number: "", time: "", user: "", warehouse: "", data: "" },
      ...(partner && { [partner]: "", account: "" }),
    } as Record<string, Value>,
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
        const found = (await getWareState(kind === "allocation" || kind === "packdis" ? kind : ""))?.info;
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
    for (const name of partners) {
      void states[name]().then((state) => Number(state?.num) === 1 && preset(name, state?.info));
    }
    options.onNew?.();
    Object.assign(bill, { isReady: true, isCanWatch: true, canChangeCartWare: true });
  }

  function takeHeader(header: BillHeader) {
    const { formData } = bill;
    if (source.made) {
      formData.time = getDateTime("nyrsfm");
      void takeNumber();
    } else {
      Object.assign(formData, { number: header.number ?? "", time: header.time ?? "", version: header.version ?? "" });
    }
    // Made from another bill, it must not write over that one.
    formData.id = source.made ? "" : formData.id || header.id || "";
    set("user", header.userinfo);
    set("warehouse", header.warehouseinfo);
    for (const name of partners) set(name, header[`${name}info`] as Named | null);
    formData.data = header.data ?? "";
    const { filesThumbArr = [], filesBigArr = [], file, fileThumb } = header;
    bill.pictures = bill.imgUpMult
      ? { thumbs: filesThumbArr, bigs: filesBigArr }
      : { thumbs: file ? [fileThumb || file] : [], bigs: file ? [file] : [] };
    bill.moreShow = bill.moreShow || !!formData.data || bill.pictures.thumbs.length > 0;
    bill.isExa = Number(header.type?.nod) === 1;
    bill.isEdit = !source.made;
    if (source.made?.isOrder) bill.depositSup = header.deposit ?? 0;
  }

  async function init() {
    if (isLeft) return;
    const start = ++starts;
    Object.assign(bill, { isReady: false, isCanWatch: false, canChangeCartWare: false });
    if (!source.made && !isStored(source)) return startBlank();
    const { path, params } = loadCall(kind, source, String(bill.formData.id));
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
  onShow(() => {
    const picked = takeHandBack(bill, { partners, losesStock: !billModule(code)?.arrives });
    if (picked.includes("customer")) options.onCustomer?.();
  });
  return bill;
}

export type Bill = ReturnType<typeof useBill>;

/** The bill's customer or supplier, for whom prices are asked. */
export const personOf = ({ kind, formData }: Bill): Value => formData[billKind(kind).partner ?? ""] ?? "";
