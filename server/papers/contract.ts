/*
 * Turns the sheet of a bill into that of an agreement: both parties go before its facts, clauses
 * and places to sign after its notes. The head is left to the caller.
 */
import type { BillKind } from "../../contract/bills";
import type { Sheet } from "./layout";

const titles: Partial<Record<BillKind, string>> = {
  sale: "销售合同",
  sor: "预售合同",
  bor: "采购合同",
  purchase: "进货合同",
};

/** A bill as an agreement between the company and its partner. */
export function contractSheet(kind: BillKind, company: string, partner: string, sheet: Omit<Sheet, "head">) {
  // For sale and sor the company is 乙方, who delivers; for any other kind the partner is.
  const isSelling = kind === "sale" || kind === "sor";
  const [seller, buyer] = isSelling ? [company, partner] : [partner, company];
  return {
    ...sheet,
    title: titles[kind] ?? sheet.title,
    facts: [["甲方（买方）", buyer], ["乙方（卖方）", seller], ...sheet.facts] as Sheet["facts"],
    notes: [
      ...sheet.notes,
      "一、乙方按上表所列的商品、数量和金额向甲方供货，质量符合国家标准及双方约定。",
      "二、甲方收货时当面验收数量和外观；质量异议请在收货后七日内提出。",
      "三、甲方按上表金额付款，已付定金抵作货款。",
      "四、任何一方违约，应赔偿对方因此受到的损失。争议由双方协商解决，协商不成的，向乙方所在地人民法院起诉。",
      "五、本合同一式两份，双方签字或盖章后生效。",
      "\n甲方（签章）：                              乙方（签章）：",
      `\n日期：${"\u3000".repeat(4)}                              日期：`,
    ],
  } satisfies Omit<Sheet, "head">;
}
