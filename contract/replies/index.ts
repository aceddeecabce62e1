/*
 * Merges the path-to-answer maps of the single topics into two, one for whole answers and one for
 * the row type of lists, and from both works out what each verb of a given module answers. Parents
 * that declare one path with different types do not compile.
 */
import type { ApplicationReplies } from "./application";
import type { BillRows } from "./listedBills";
import type { CompanyReplies } from "./company";
import type { CountLists, CountReplies } from "./counts";
import type { DebtReplies, DebtRows } from "./debts";
import type { GoodsLists, GoodsReplies } from "./goods";
import type { HomeReplies } from "./home";
import type { LedgerReplies, LedgerRows } from "./ledgers";
import type { LineFieldReplies } from "./lineFields";
import type { LoadedBills } from "./loadedBills";
import type { LoginReplies } from "./logins";
import type { MoneyReplies, MoneyRows } from "./money";
import type { OrderLogs } from "./orderLog";
import type { PaperReplies } from "./papers";
import type { ReceiptReplies } from "./receipts";
import type { OrderTextLists, OrderTextReplies } from "./orderText";
import type { RecordLists, RecordReplies } from "./records";
import type { ReportReplies, ReportRows } from "./reports";
import type { SharedBills } from "./sharedBill";
import type { StockReplies, StockRows } from "./stock";

/** What a path answers: its `info`. The server must give it, and the application reads it, by these names. */
export interface Replies
  extends
    ApplicationReplies,
    CompanyReplies,
    CountReplies,
    DebtReplies,
    GoodsReplies,
    HomeReplies,
    LedgerReplies,
    LineFieldReplies,
    LoadedBills,
    LoginReplies,
    MoneyReplies,
    OrderLogs,
    PaperReplies,
    ReceiptReplies,
    OrderTextReplies,
    RecordReplies,
    ReportReplies,
    SharedBills,
    StockReplies {}
/** One row of what a list answers. */
export interface Rows
  extends
    BillRows,
    CountLists,
    DebtRows,
    GoodsLists,
    LedgerRows,
    MoneyRows,
    OrderTextLists,
    RecordLists,
    ReportRows,
    StockRows {}

/**
 * Looking the mapped type up by all its keys turns it into a union of verbs, from which `never`
 * drops out.
 */
type VerbOf<Paths, Module extends string> = {
  /**
   * The slash after the module keeps longer names apart: for "goods", "/goods/getInfo" gives
   * "getInfo" but "/goods_class/getInfo" gives `never`.
   */
  [Path in keyof Paths]: Path extends `/${Module}/${infer Verb}` ? Verb : never;
}[keyof Paths];
/**
 * A path in both maps gets a union: "/goods/ai" answers its reply or `MeantGoods[]`, so callers
 * must tell them apart.
 */
type InfoAt<Path> =
  | (Path extends keyof Replies ? Replies[Path] : never)
  | (Path extends keyof Rows ? Rows[Path][] : never);
/** What the verbs of one module answer, as far as it is written down. */
export type AnswersOf<Module extends string> = {
  /**
   * The intersection has the paths of both maps; a union would leave only the shared ones.
   */
  [Verb in VerbOf<Replies & Rows, Module>]: InfoAt<`/${Module}/${Verb}`>;
};
