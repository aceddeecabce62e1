import { billFacts, EMPTY_BATCH, type BillLine, type BillKind, type TabRow } from "@contract/bills";
import { accDiv } from "../../accCalc";
import { isCanNumsF } from "../global";
import { amountsOf } from "./lines";

const isGift = (zp: BillLine["zp"]) => zp === true || Number(zp) === 1;

/** How messages name a line. */
const lineLabel = ({ name, attrStr }: BillLine) => (attrStr ? `[ ${name} / ${attrStr} ]` : `[ ${name} ]`);

function faultOf(line: BillLine, takesBack: boolean): string | undefined {
  if (!line.warehouse) return `${lineLabel(line)}未设置仓库，请检查`;
  const nums = line.nums === "" ? Number.NaN : Number(line.nums);
  // A stored line may be from a time when the company allowed it: the server knows whether it is still as it was.
  const allowsNonPositive = takesBack && (isCanNumsF() || !!line.infoId);
  const isSound = Number.isFinite(nums) && (allowsNonPositive || nums > 0);
  return isSound ? undefined : `${lineLabel(line)} 数量异常，请检查`;
}

/** Lines as the server takes them, or what is wrong with the first faulty one. */
export function getTab(
  kind: BillKind,
  lines: readonly BillLine[],
): { rows: TabRow[]; fault?: undefined } | { rows?: undefined; fault: string } {
  const { hasFraction, takesBack } = billFacts(kind);
  const rows: TabRow[] = [];
  for (const line of lines) {
    const fault = faultOf(line, !!takesBack);
    if (fault) return { fault };
    const { attrStr, img, number, warehouseDis, uuid, sort, zp, ...kept } = line;
    const { whole, preset, beforeGift, inOtherUnits, ...rest } = kept;
    const isEmptyBatch = line.batch === EMPTY_BATCH;
    rows.push({
      ...rest,
      ...amountsOf(line),
      discount: hasFraction ? accDiv(line.discount, 100) : line.discount,
      batch: isEmptyBatch ? "" : line.batch,
      empty_batch: isEmptyBatch ? 1 : 0,
      ...(zp === undefined ? {} : { zp: isGift(zp) ? "1" : "0" }),
    } as TabRow);
  }
  return { rows };
}
