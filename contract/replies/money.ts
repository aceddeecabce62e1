import type { ServerModule } from "../bills";
import type { Named } from "../named";
import type { OpenBill } from "./loadedBills";

type Amount = string;

interface Sum {
  nums: number;
  money: Amount;
}
/** One part of a whole. */
export interface Slice {
  name: string;
  value: Amount;
}

type Other = ServerModule<"otGather" | "otPayment">;
export type MoneyReplies = Record<`/${Other}/count`, Sum> &
  Record<`/${Other}/chart`, { data: Slice[] }> & {
    /** What is open now: of one bill, or of all bills of a partner. */
    "/arrears/getCusInfo": Sum & { cusInfo: Named | null };
    "/arrears/getSupInfo": Sum & { supInfo: Named | null };
  };
export interface MoneyRows {
  "/finance_log/lists": OpenBill;
}
