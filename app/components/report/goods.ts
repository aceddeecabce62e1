/*
 * Turns optional texts of reported goods into something that can be shown.
 */
import type { ReportedGoods } from "@contract/replies/reports";

export const unitOf = ({ unitinfo }: Pick<ReportedGoods, "unitinfo">) => unitinfo?.name ?? "";
/**
 * `||` makes an empty text 暂无 too.
 */
export const orNone = (text: string | undefined) => text || "暂无";
