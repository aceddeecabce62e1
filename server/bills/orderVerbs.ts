/*
 * Puts together the calls of the two kinds of order: those of goods bills, the line list, the
 * change log, and `stop`, which both ends and resumes an order.
 */
import { billRight } from "../../contract/billRights";
import type { Module } from "../calls/call";
import { idOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { dataStatus } from "../goods/lineSettings";
import { Refusal } from "../refusal";
import { findBill } from "./bill";
import { changeLogVerb } from "./changeLog";
import { goodsBillVerbs } from "./goodsVerbs";
import { titleOf } from "./kinds";
import { lineListVerb } from "./lineList";
import { refreshOrder } from "./orders";

/** Orders can be stopped and resumed. */
export const orderVerbs = (kind: "sor" | "bor") =>
  ({
    ...goodsBillVerbs(kind),
    infoLists: lineListVerb(kind),
    changeLog: changeLogVerb(kind),
    ...dataStatus,
    stop: {
      right: billRight(kind, "edit"),
      run(call) {
        const { db, fields } = call;
        const order = findBill(call, kind, { id: idOf(fields) });
        // "sp" stops and "st" resumes; any other value is refused before something is written.
        if (fields.op !== "sp" && fields.op !== "st") throw new Refusal("操作类型不正确");
        if (!order.approved) throw new Refusal("单据未审核");
        const is_stop = fields.op === "sp" ? 1 : 0;
        db.update("bill", order.id, { is_stop });
        // `order` was read before the update, so the new is_stop is laid over it; refreshOrder
        // would otherwise work from the old value.
        refreshOrder(db, { ...order, is_stop });
        writeLog(call, `${is_stop ? "终止" : "恢复"}${titleOf(kind)}【${order.number}】`);
        return { info: "操作成功" };
      },
    },
  }) satisfies Module;
