import { exact } from "../../contract/decimal";
import type { Call } from "../calls/call";
import { idOf, jsonOf } from "../calls/fields";
import { demandGrant } from "../calls/rights";
import { fromUnits, toUnits } from "../db/amount";
import { Refusal } from "../refusal";
import { sumOf } from "./figures";
import { readCommon } from "./head";
import { moneyKinds, type MoneyBillKind } from "./kinds";
import type { MoneyPosted } from "./money";

interface AccountShare {
  account: string | number;
  money: string | number;
}
interface PostedItem {
  id: string | number;
  hx_cur: string | number;
}

const amount = (value: string | number | undefined) => fromUnits(toUnits(value ?? 0)) ?? "0";

function readAccounts({ db, user, fields }: Call, money: string, ask: string) {
  const sent = jsonOf<AccountShare[]>(fields, "accountList", []);
  const single = idOf(fields, "account");
  const shares = sent.length || !single ? sent : [{ account: single, money }];
  const accounts = shares.map((share, place) => {
    const account = idOf({ id: String(share.account) });
    if (!account) throw new Refusal(ask);
    demandGrant(db, user, "account", account);
    return { place, account, money: amount(share.money) };
  });
  if (!accounts.length && money !== "0") throw new Refusal(ask);
  if (!sumOf(accounts.map((share) => share.money)).eq(money)) throw new Refusal("各账户金额合计与本次金额不一致");
  return accounts;
}

/** A receipt or payment as it was posted: its head, the accounts, and the rows that it settles. */
export function readMoneyBill(call: Call, kind: MoneyBillKind) {
  const { fields } = call;
  const { partner, askAccount } = moneyKinds[kind];
  const common = readCommon(call, kind, partner);
  const [money, discount] = [amount(fields.money), amount(fields.discount)];
  const accounts = readAccounts(call, money, askAccount);
  const total = exact(money).plus(discount).toFixed();
  const items = jsonOf<PostedItem[]>(fields, "billList", []).map(({ id, hx_cur }) => ({
    item: Number(id),
    amount: amount(hx_cur),
  }));
  if (items.some(({ item }) => !Number.isSafeInteger(item))) throw new Refusal("提交的数据格式不正确");
  if (total === "0" && money === "0" && !items.length) throw new Refusal("请输入金额");
  const first = idOf(fields, kind === "gather" ? "saleId" : "purchaseId");
  const posted: MoneyPosted = { hxMethod: fields.hxMethod ?? "", first };
  const head = { ...common, money, discount, total, actual: total, posted: JSON.stringify(posted) };
  return { head, accounts, items: new Map(items.map(({ item, amount: share }) => [item, share])) };
}
