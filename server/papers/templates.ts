import { billKinds, type BillKind } from "../../contract/bills";
import { goodsBillFacts } from "../bills/kinds";

/** How much a paper tells. */
export type Style = "full" | "short" | "contract";
interface Template {
  id: string;
  name: string;
  style: Style;
}

/** What papers there are of: bills of every kind, and statements of a customer. */
type PaperType = BillKind | "dz" | "dzNew";

const usual: Template[] = [
  { id: "1", name: "标准模板", style: "full" },
  { id: "2", name: "简洁模板", style: "short" },
];
const contracts: Partial<Record<PaperType, Template>> = {
  sale: { id: "9000003", name: "销售合同", style: "contract" },
  sor: { id: "9000006", name: "预售合同", style: "contract" },
  bor: { id: "9000009", name: "采购合同", style: "contract" },
  purchase: { id: "9000012", name: "进货合同", style: "contract" },
};

const words = new Map<string, PaperType>([
  ["dz", "dz"],
  ["dzNew", "dzNew"],
  ...Object.entries(billKinds).flatMap(([kind, { serverModule }]): [string, PaperType][] => [
    [kind, kind as BillKind],
    [serverModule, kind as BillKind],
  ]),
]);

/** Callers name a kind by its screens or by its path. */
export const paperType = (word = "") => words.get(word);

const isGoodsBill = (type: PaperType) => type !== "dz" && type !== "dzNew" && !!goodsBillFacts(type);

/** Those that look different: without goods there is nothing to leave out. */
export function templatesOf(type: PaperType | undefined) {
  if (!type) return [];
  return isGoodsBill(type) ? usual : usual.slice(0, 1);
}

/** The one that was chosen, else the first. Contracts are asked for by name alone. */
export function findTemplate(type: PaperType, id = "", isContract = false): Template | undefined {
  if (isContract) return contracts[type]?.id === id ? contracts[type] : undefined;
  return usual.find((template) => template.id === id) ?? usual[0];
}
