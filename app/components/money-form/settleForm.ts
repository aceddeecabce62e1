/*
 * Joins a bill head, a money entry and a head form into one form for both settling kinds. The
 * head's hooks fill the entry when a bill is new, loaded or shown again after a chooser; on
 * saving, the form's `record` gives either a message that refuses or the fields to send. The
 * method follows the bills: choosing bills by hand makes it "not", and going back to "old" empties
 * them.
 */
import { proxyRefs, ref, watch } from "vue";
import { useQuery } from "@/platform/screens";
import { keepPart } from "@/trait/drafts";
import { ownCaptions } from "@/trait/fieldsCfg";
import { _cfm } from "@/trait/feedback";
import { exactSettled, faultOfRows, isStored, useBillHead } from "@/trait/logic/form";
import { getStorageSync, removeStorageSync, setStorageSync } from "@/trait/storage";
import { useHeadForm } from "../bill/headForm";
import { useMoneyEntry } from "./moneyEntry";
import { cfmDropBills, takeOpenBills, toOpenBills } from "./openBills";
import { settleKinds, type SettleKind } from "./partners";

/** "old": the server settles the oldest bills first. "not": those that were picked. */
type Method = "old" | "not";

/** A receipt from a customer, or a payment to a supplier. */
export function useSettleForm(kind: SettleKind) {
  const { partner, title, choose, words } = settleKinds[kind];
  const query = useQuery();
  const entry = useMoneyEntry(kind, words);
  const arrears = keepPart("arrears", ref(query.arrears));
  const methodKey = `${kind}HxMethod`;
  const method = keepPart("method", ref<Method>("old"));

  const bill = useBillHead(kind, {
    onNew() {
      bill.set(partner, { id: query[`${partner}Id`] ?? "", name: query[`${partner}Name`] ?? "" });
      // The remembered method is read once and then removed, so it serves a single new bill;
      // without one it is "old".
      method.value = getStorageSync<Method>(methodKey) || "old";
      removeStorageSync(methodKey);
    },
    onLoaded({ class: header }) {
      bill.set(partner, header[`${partner}info`]);
      entry.load(header);
      // What it settles stands in its rows, however they were found.
      method.value = "not";
    },
    onHandBack() {
      // A new partner has to empty the bills before `takeOpenBills` merges the picked ones, else
      // fresh picks would be lost with the old rows.
      const picked = bill.takePicked(partner);
      if (picked) {
        arrears.value = (picked as { arrears?: string }).arrears;
        entry.bills = [];
      }
      entry.takeAccounts();
      entry.bills = takeOpenBills(kind, entry.bills);
    },
  });
  bill.moreShow = false;

  // The next one begins as this one was saved; what was tapped on one that is left counts for nothing.
  watch(
    () => bill.isSaved,
    () => {
      // Saving a bill that was stored before leaves nothing behind for the next new one.
      if (!isStored(bill.source)) setStorageSync(methodKey, method.value);
    },
  );

  const form = useHeadForm(bill, {
    fields: ownCaptions,
    isEntered: () => false,
    record() {
      if (!bill.formData[partner]) return `请选择${title}`;
      const fault = entry.fault() ?? faultOfRows(entry.bills, "核销单据");
      if (fault) return fault;
      // Equal sums pass: rows that settle 100 go with a total of 100, but not with 90. Without
      // rows there is nothing to compare.
      if (entry.bills.length && exactSettled(entry.bills) > entry.totals.total) return "总核销金额不能大于合计金额";
      return { ...entry.record(), billList: JSON.stringify(entry.bills), hxMethod: method.value };
    },
  });

  return proxyRefs({
    form,
    entry,
    arrears,
    method,
    async choosePartner() {
      // The bills stay until a partner really comes back in `onHandBack`, so leaving the chooser
      // without a pick loses nothing.
      if (await cfmDropBills(title, entry.bills.length > 0)) choose();
    },
    chooseBills() {
      // Without a partner, or when the hand-over or the jump fails, the method stays as it was.
      if (toOpenBills(kind, partner, bill, entry.bills)) method.value = "not";
    },
    async changeMethod(next: Method) {
      if (next === method.value) return;
      // Only the way to "old" with bills present asks; a refusal leaves both method and bills
      // untouched.
      const drops = next === "old" && entry.bills.length > 0;
      if (drops && !(await _cfm("切换到自动方式会清空手动选择的核销单据，确定切换吗？"))) return;
      if (drops) entry.bills = [];
      method.value = next;
    },
  });
}
