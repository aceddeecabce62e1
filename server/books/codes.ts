import { moveCodes } from "../../contract/ledgers";

/** SQL: the column holds one of the codes. */
export const among = (column: string, codes: readonly number[]) => `${column} IN (${codes.join(", ")})`;

export const soldCodes = [moveCodes.sale, moveCodes.retail] as const;
export const broughtBackCodes = [moveCodes.reSale, moveCodes.reRetail] as const;
