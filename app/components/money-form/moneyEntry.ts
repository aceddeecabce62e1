/*
 * Holds one reactive entry, kept by keepPart, with the amount, discount, accounts, settled bills
 * and the amounts as they were loaded. Account shares and their split are computed from it in
 * turn, and the totals straight from it, so nothing derived is ever stored. A form fills the entry
 * through `load` or by hand, calls `takeAccounts` after a chooser has handed something back, and
 * asks `fault` before it sends what `record` gives.
 */
import type { AccountShare, MoneyBillHead, OpenBill } from "@contract/replies/loadedBills";
import { computed, proxyRefs, reactive, toRefs } from "vue";
import { isZero } from "@/trait/accCalc";
import { toAccountChoose } from "@/trait/chooserJump";
import { keepPart } from "@/trait/drafts";
import { _act } from "@/trait/feedback";
import { handOver, takeBack } from "@/trait/handBacks";
import { sharesOf, splitAccounts, workOutTotals, type SavedAmounts } from "@/trait/logic/form";
import { jump } from "@/trait/navigation";
import type { Params } from "@/trait/request";

type Value = string | number;

/** How a kind calls its account and its amount. */
interface MoneyWords {
  account: string;
  money: string;
  discount: string;
}

/** Money that goes through one or several accounts, and the open bills that it settles. Everything else follows. */
export function useMoneyEntry(module: "gather" | "payment" | "store", words: MoneyWords) {
  const entry = keepPart(
    "entry",
    reactive({
      money: "" as Value,
      discount: "0" as Value,
      accounts: [] as AccountShare[],
      bills: [] as OpenBill[],
      saved: { shares: {} } as SavedAmounts,
    }),
  );
  const isSplit = computed(() => entry.accounts.length > 1);
  /** A single account takes whatever the amount is now. */
  const shares = computed(() =>
    isSplit.value ? entry.accounts : entry.accounts.map((share) => ({ ...share, money: entry.money })),
  );
  const split = computed(() => splitAccounts(shares.value));
  const totals = computed(() => workOutTotals(entry.money, entry.discount, entry.bills, entry.saved));

  // The split editor finds its data by the hand-over, so a refused one ends here without the jump.
  function openSplit() {
    if (!handOver("accountCfgRet", { ...split.value, totalMoney: entry.money })) return;
    jump("nt", "/pagesFinance/financeLog/accountCfg", { module });
  }

  return proxyRefs({
    ...toRefs(entry),
    words,
    isSplit,
    totals,
    accountNames: computed(() => split.value.accountNameStr),
    chooseSingle: toAccountChoose,
    async chooseAccounts() {
      // Accounts that are split already go straight to the split editor; with one or none the user
      // is asked first.
      if (isSplit.value) return openSplit();
      const picked = await _act(["单账户结算", "多账户结算"], [toAccountChoose, openSplit]);
      picked?.value();
    },
    /** A single account that was picked counts more than the split that was there before. */
    takeAccounts() {
      // The order matters: a split brings its own total, and an account picked after it replaces
      // the list but takes that new total as its money.
      const edited = takeBack("accountCfgRet");
      if (edited) Object.assign(entry, { money: edited.totalMoney, accounts: [...edited.list] });
      const picked = takeBack("accountChooseRet");
      if (picked) entry.accounts = [{ account: picked.id, accountDis: picked.name, money: entry.money }];
    },
    load({ money = "", discount = "0", accountList = [], billList = [] }: MoneyBillHead) {
      // The totals are worked out against the amounts as loaded, so this copy must not follow
      // later typing.
      const saved = { money, discount, shares: sharesOf(billList) };
      Object.assign(entry, { money, discount, accounts: accountList, bills: billList, saved });
    },
    fault(): string | undefined {
      // `every` holds for an empty list, hence the check of the length.
      const isPaid = entry.accounts.length > 0 && entry.accounts.every(({ account }) => account);
      if (!isPaid) return `请选择${words.account}`;
      return isZero(entry.money) ? `${words.money}不能是0或空` : undefined;
    },
    record(): Params {
      // Only "store" sends "0" for both hjhx and bcys, whatever the totals say.
      const { total, settled, rest } = totals.value;
      return {
        money: entry.money,
        discount: entry.discount,
        total,
        ...(module === "store" ? { hjhx: "0", bcys: "0" } : { hjhx: settled, bcys: rest }),
        account: split.value.accountIdStr,
        accountList: JSON.stringify(shares.value),
      };
    },
  });
}
export type MoneyEntry = ReturnType<typeof useMoneyEntry>;
