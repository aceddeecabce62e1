/*
 * Answers what the screens ask about goods: lists, prices, stock, look-ups by code, and the
 * changes to the records themselves. Most of the work is done by the goods helpers; what stays
 * here is the choice of rights, the stock queries and the small edits. List rows and the row
 * returned after an edit come from the same rowReader, so both look alike to the caller. The edits
 * made here update the row, then call rememberRecord with the goods' id, then write the log.
 */
import type { PriceLevel, StockEntry } from "../../contract/replies/goods";
import type { Call, Answers, Verb } from "../calls/call";
import { idOf, textOf } from "../calls/fields";
import { joined, list, type Condition } from "../calls/lists";
import { writeLog } from "../calls/log";
import { priceShower } from "../calls/hiddenPrices";
import { demand } from "../calls/rights";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { nameOrder } from "../db/search";
import { goodsFilters } from "../goods/filters";
import { coverGoods } from "../goods/hidden";
import { goodsInfo } from "../goods/info";
import { CODE_LENGTH, numberAll, takeCode } from "../goods/numbering";
import { createNamed, recognise, replacements } from "../goods/recognise";
import { allReferences, dealOf, itemOf, linePrices, referencePrices } from "../goods/references";
import { goodsRow, stockAsked, unitChoice } from "../goods/rows";
import { goodsKind, saveGoods } from "../goods/save";
import { byCode } from "../goods/scan";
import { batchOf } from "../goods/serials";
import { findGoods } from "../goods/store";
import { labelVerbs } from "../labels/verbs";
import { rememberRecord } from "../records/search";
import { storedVerbs } from "../records/verbs";
import { Refusal } from "../refusal";
import { countableByCode, countableGoods, matchCodes } from "../stocktaking/find";
import attribute from "./attribute";

/** A look-up that lines of bills are made from. */
const forLines = <Found extends object>(find: (call: Call) => Found) =>
  ({ right: "login", look: (call) => ({ info: find(call) }) }) satisfies Verb;

/** Gives a goods as its list shows it to the caller. */
function rowReader(call: Call) {
  const { db, user, fields } = call;
  // Settings, deal and price rules are read once here and shared by all rows; only goodsRow runs
  // per goods.
  const settings = readSettings(db);
  // New lines start from the prices of the chooser's rows.
  const show = priceShower(user, fields.getType === "choose");
  const asked = { ...dealOf(call, fields.chooseType), ...stockAsked(call), show };
  return (id: number) => goodsRow(db, id, asked, settings);
}

function lists(call: Call) {
  const { fields } = call;
  const read = rowReader(call);
  // The caller names the state productstate, while list is handed it as is_stop; the copy leaves
  // the call's own fields untouched.
  return list(
    { ...call, fields: { ...fields, is_stop: fields.productstate } },
    {
      columns: "goods.id",
      from: "goods",
      filters: goodsFilters,
      stopped: "productstate",
      search: { kind: "goods", id: "goods.id" },
      sort: { free: { id: "goods.id", name: nameOrder("goods"), number: "number" } },
      order: "goods.id DESC",
    },
    ({ id }: { id: number }) => read(id),
  );
}

/**
 * Both stock queries take their conditions from here, so they count the same warehouses. A null
 * warehouse adds no condition of its own and leaves the bounds to seen.
 */
function stockWhere(call: Call, more: Condition[] = []) {
  const { warehouse, seen } = stockAsked(call);
  const goods = idOf(call.fields, "goodsId");
  return joined([["goods = ?", goods], warehouse !== null && ["warehouse = ?", warehouse], seen, ...more]);
}

/**
 * One row from either table is enough: a goods counts as in use once a bill line or a stock row
 * names it, even if that stock adds up to 0.
 */
const isInUse = (db: Db, goods: number) =>
  !!db.get("SELECT 1 FROM bill_line WHERE goods = ? UNION ALL SELECT 1 FROM stock WHERE goods = ?", goods, goods);

const record = storedVerbs(goodsKind);

export default {
  ...labelVerbs,
  lists: { right: "login", read: lists },
  getReference: forLines(referencePrices),
  getAllReference: forLines(allReferences),
  getLinePrices: { right: "login", read: (call) => ({ info: linePrices(call) }) },
  getByCode: forLines(byCode),
  pdLists: { right: "room_add", read: countableGoods },
  pdByCode: { right: "room_add", read: (call) => ({ info: countableByCode(call) }) },
  pdQuickLists: { right: "room_add", read: (call) => ({ info: matchCodes(call) }) },
  getTheStock: {
    right: "login",
    look(call) {
      const { where, values } = stockWhere(call);
      // One row per pair of attr and batch, added up over the warehouses asked for; pairs that
      // come to 0 are left out by the HAVING below.
      const sums = `SELECT attr, batch, decimal(sum(amount)) AS nums FROM stock ${where} GROUP BY attr, batch`;
      return { info: call.db.all<StockEntry>(`${sums} HAVING sum(amount) <> 0`, ...values) };
    },
  },
  getTheStockSig: {
    right: "login",
    look(call) {
      const attr = itemOf(call.fields.attr);
      const batch = batchOf(call.fields.batch);
      // An attr or batch that was not given narrows nothing, so the sum then runs over all of
      // them. Batch is tested against undefined, not for truth, because an empty batch is a value
      // to look for.
      const { where, values } = stockWhere(call, [
        attr && ["attr = ?", attr],
        batch !== undefined && ["batch = ?", batch],
      ]);
      // A sum without GROUP BY yields exactly one row even when nothing matches, which is why the
      // result is never missing; ifnull turns its null into 0.
      return {
        info: call.db.get<{ stock: string }>(
          `SELECT decimal(ifnull(sum(amount), 0)) AS stock FROM stock ${where}`,
          ...values,
        )!,
      };
    },
  },
  getMultiInfo: {
    right: "login",
    look({ db, fields }) {
      const stored = findGoods(db, idOf(fields));
      const multi_unit_info = unitChoice(stored).map(({ id, nameOr }) => ({ id, name: nameOr }));
      return { info: { open_multi_unit: stored.goods.open_multi_unit, multi_unit_info } };
    },
  },
  getInfo: {
    right: "login",
    // The attribute tree comes from calling the other module's look directly, within the same
    // request. coverGoods runs last, over the complete answer.
    look: (call) => ({ info: coverGoods(call, goodsInfo(call, attribute.treeLists.look(call).info)) }),
  },
  save: {
    right: record.save.right,
    most: 8 * 1024 * 1024, // 1,000 items in four units, each with all its prices, take four
    run(call) {
      const { id, answer } = saveGoods(call);
      // Only a save that named an id gets the row back. The reader is made after saving, so it
      // shows the goods with its new values.
      if (idOf(call.fields)) answer.newInfo = rowReader(call)(id);
      return answer;
    },
  },
  del: record.del,
  changeState: {
    right: "basics_edit",
    run(call) {
      const { db, fields } = call;
      const { goods } = findGoods(db, idOf(fields));
      // "1" stops the goods; any other state, a missing one included, puts it back in use.
      const productstate = Number(fields.state === "1");
      db.update("goods", goods.id, { productstate });
      rememberRecord(db, goodsKind, goods.id);
      writeLog(call, `${productstate ? "停用" : "启用"}商品【${goods.name}】`);
      return { info: "操作成功" };
    },
  },
  stopZero: {
    right: "basics_edit",
    run(call) {
      const { db } = call;
      // Goods that never had stock have a null sum and count as 0. The sum runs over all
      // warehouses, so 2 in one and -2 in another make 0 and stop the goods too.
      const empty = db.all<{ id: number }>(
        `SELECT id FROM goods
         WHERE productstate = 0 AND ifnull((SELECT sum(amount) FROM stock WHERE goods = goods.id), 0) = 0`,
      );
      // Goes one by one because rememberRecord has to be called for each goods after its row has
      // changed.
      for (const { id } of empty) {
        db.update("goods", id, { productstate: 1 });
        rememberRecord(db, goodsKind, id);
      }
      writeLog(call, `停用零库存商品${empty.length}个`);
      return { info: `已停用${empty.length}个商品` };
    },
  },
  editPrice: {
    right: "basics_edit / basics_add",
    run(call) {
      const { db, fields } = call;
      const { field = "" } = fields;
      // The field becomes a column name in the update below, so nothing beyond these two may pass.
      if (!["number", "spec"].includes(field)) throw new Refusal("该字段不可修改");
      const { goods } = findGoods(db, idOf(fields));
      // basics_add is enough to correct a goods that nothing refers to yet; once a bill line or
      // stock does, basics_edit is demanded.
      if (isInUse(db, goods.id)) demand(call.user, "basics_edit");
      const value = textOf(fields, "val").trim();
      // "暂无" stands for no value on the way in and is stored as an empty text.
      db.update("goods", goods.id, { [field]: value === "暂无" ? "" : value });
      rememberRecord(db, goodsKind, goods.id);
      writeLog(call, `修改商品【${goods.name}】`);
      return { info: "保存成功" };
    },
  },
  ai: {
    right: "login",
    // replacements gives a whole answer, while recognise gives only the info and has to be
    // wrapped.
    read: (call) => (call.fields.isChange === "1" ? replacements(call) : { info: recognise(call) }),
  },
  aiNew: { right: "basics_add", run: (call) => ({ info: { info: createNamed(call) } }) },
  batchNumber: { right: "basics_edit", runSlow: (call) => numberAll(call, "number") },
  batchCode: { right: "basics_edit", runSlow: (call) => numberAll(call, "code") },
  createCode: {
    right: "login",
    // Spreading false adds nothing, so codeLen is present only when isOr is "1".
    run: ({ db, fields }) => ({ info: { code: takeCode(db), ...(fields.isOr === "1" && { codeLen: CODE_LENGTH }) } }),
  },
  codeSearch: {
    right: "login",
    look({ db, fields }) {
      const known = db.get<{ name: string; type: string }>(
        "SELECT name, spec AS type FROM goods WHERE id IN (SELECT goods FROM barcode WHERE code = ?) LIMIT 1",
        fields.id?.trim() ?? "",
      );
      // With showTips "2" an unknown code is no error: the caller gets empty texts and none set to
      // 1.
      if (!known && fields.showTips !== "2") throw new Refusal("未查询到该条码的商品信息");
      return { info: known ? { ...known, none: 0 } : { name: "", type: "", none: 1 } };
    },
  },
  getGradeInfo: {
    right: "login",
    look({ db }) {
      // Sorting by length first puts level "2" before "10", which plain text order would turn
      // round.
      const gradeList = db.all<PriceLevel>(
        "SELECT level AS pName, name AS p_name, percent FROM price_level ORDER BY length(level), level",
      );
      return { info: { isGrade: Number(gradeList.length > 0), gradeList, isCanCodeSearch: 1 } };
    },
  },
} satisfies Answers<"goods">;
