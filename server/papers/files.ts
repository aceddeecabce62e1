/*
 * Makes the file that answers a request for a bill or a statement. A bill is loaded, turned into a
 * sheet, given a head, and drawn by paper as SVG or PDF. billFile does this for one fixed kind
 * without a template; templateFile first finds the template, which decides the style and with it
 * whether a bill becomes a contract.
 */
import type { BillKind } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import type { Call, FileAnswer, Verb } from "../calls/call";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { pictureHead, templateHead } from "../letterheads";
import { Refusal } from "../refusal";
import { billSheet, loadBill, type PaperBill } from "./billSheet";
import { contractSheet } from "./contract";
import { billPaper, formats, layOut, type Format, type Sheet } from "./layout";
import { pdf } from "./pdf";
import { statementSheet } from "./statementSheet";
import { svg } from "./svg";
import { countedLines } from "./tables";
import { findTemplate, paperType, type Style } from "./templates";

/** As a file for a reader and a printer, or as a picture for a phone. */
function paper(sheet: Sheet, isImg: boolean, page: Format = formats.page): FileAnswer {
  // The picture format has no height, so layOut never turns the page and the first one holds
  // everything.
  if (isImg) return { file: svg(layOut(sheet, formats.picture)[0]!), type: "image/svg+xml" };
  return { file: pdf(layOut(sheet, page)), type: "application/pdf" };
}

export const pageOf = (db: Db) => billPaper(readSettings(db).print_paper);

/** What stands on top of the templates. */
function companyHead(call: Call): Sheet["head"] {
  const { name, tel, add } = templateHead(call);
  // The telephone gets its label only where there is a number, and a line with nothing in it is
  // dropped.
  const lines = [readSettings(call.db).company_zy, [add, tel && `电话：${tel}`].filter(Boolean).join("  ")];
  return { name, lines: lines.filter(Boolean) };
}

function load(call: Call, kind: BillKind, id: string): PaperBill {
  const loaded = loadBill(call, kind, id);
  // A count keeps its lines beside the record of the counting.
  if (kind !== "roomCheck") return loaded;
  // Only the lines change; the head that partnerOf reads stays as loadBill gave it.
  return { ...loaded, chooseList: [], counted: countedLines(call.db, Number(id)) };
}

/**
 * A customer goes before a supplier; a bill with neither leaves the party's name blank.
 */
const partnerOf = ({ class: head }: PaperBill) => (head.customerinfo ?? head.supplierinfo)?.name ?? "";

export function sheetOf(call: Call, kind: BillKind, id: string, style: Style): Sheet {
  const loaded = load(call, kind, id);
  const sheet = billSheet(call, kind, loaded, style);
  const head = companyHead(call);
  return { head, ...(style === "contract" ? contractSheet(kind, head.name, partnerOf(loaded), sheet) : sheet) };
}

/** A bill in the form that needs no template, under the letterhead of its reader's shop. */
export const billFile = (kind: BillKind) =>
  ({
    right: billRight(kind, "open"),
    link: true,
    read(call) {
      const { id = "", isImg } = call.fields;
      const { name, add, data } = pictureHead(call);
      const sheet = billSheet(call, kind, load(call, kind, id), "full");
      return paper({ head: { name, lines: [add, data].filter(Boolean) }, ...sheet }, isImg === "1", pageOf(call.db));
    },
  }) satisfies Verb;

/** A bill or a statement by a template. */
export function templateFile(call: Call): FileAnswer {
  const { id = "", type: word, tplId, isImg, isHt, dzParams = "" } = call.fields;
  const type = paperType(word);
  // findTemplate is asked only about a known type; an unknown type and a missing template end in
  // the same refusal.
  const template = type && findTemplate(type, tplId, isHt === "1");
  if (!type || !template) throw new Refusal("模板不存在");
  const sheet =
    type === "dz" || type === "dzNew"
      ? { head: companyHead(call), ...statementSheet(call, type, dzParams) }
      : sheetOf(call, type, id, template.style);
  // Contracts and statements pass undefined, which gives them the A4 page of paper's default,
  // whatever the bills are printed on.
  const isBill = type !== "dz" && type !== "dzNew" && template.style !== "contract";
  return paper(sheet, isImg === "1", isBill ? pageOf(call.db) : undefined);
}
