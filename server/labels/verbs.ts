/*
 * Answers the requests for label templates, for the data of a print job and for its preview. Each
 * finds the template by its id and passes the wanted goods through one label reader. Printing gets
 * the template and the goods as they are, while the preview runs them through the printer commands
 * and draws what these say.
 */
import { labelLines, type LabelGoods } from "../../contract/labels/job";
import { readLabels } from "../../contract/labels/label";
import { labelPicture } from "../../contract/labels/picture";
import type { Call, Fields, Module } from "../calls/call";
import { jsonOf } from "../calls/fields";
import { Refusal } from "../refusal";
import { labelReader } from "./goods";
import { labelTemplates } from "./templates";

const findLabel = ({ tplId }: Fields) => labelTemplates.find(({ id }) => id === tplId);
/**
 * Ids may also arrive as numbers, the label reader converts them itself.
 */
const wantedOf = (id: string | undefined) => jsonOf<{ id: string; aid: string }[]>({ id }, "id", []);

/** More than anybody looks at before printing. */
const MOST_SHOWN = 60;

function preview(call: Call) {
  const { fields } = call;
  const stored = findLabel(fields);
  if (!stored) throw new Refusal("模板不存在");
  const read = labelReader(call, stored);
  const goodsList: LabelGoods[] = [];
  const wanted = wantedOf(Buffer.from(fields.id ?? "", "base64").toString("utf8"));
  for (const one of wanted) {
    // One label beyond the limit is enough to know that the note is due. Of a thousand goods with
    // one label each, 61 are read and 60 shown.
    if (goodsList.length > MOST_SHOWN) break;
    goodsList.push(...read(one));
  }
  if (!goodsList.length) throw new Refusal("未获取到打印数据");
  // A goods adds all its items at once, so the list may overshoot and is cut here. A stock of 1
  // together with byStock shows each label once, whatever lies in store.
  const shown = goodsList.slice(0, MOST_SHOWN).map((goods) => ({ ...goods, stock: 1 }));
  const lines = labelLines(stored.template, shown, { entries: [], byItem: false, byStock: true });
  return labelPicture(readLabels(lines.join("\r\n")), {
    columns: shown.length > 2 ? 2 : 1,
    note: goodsList.length > MOST_SHOWN ? `仅预览前${MOST_SHOWN}种标签` : "",
  });
}

/** What prints the labels of goods. */
export const labelVerbs = {
  tplLists: {
    right: "login",
    // All templates stand on the first page. Later pages are empty, while the count stays the full
    // one.
    look({ fields }) {
      const rows = labelTemplates.map(({ id, name }, index) => ({ id, name, is_def: index ? "0" : "1" }));
      return { info: Number(fields.page) > 1 ? [] : rows, count: rows.length };
    },
  },
  getPrintInfo: {
    right: "login",
    // An unknown template is answered with a null cmd, where the preview refuses. The reader is
    // made once for the whole list.
    read(call) {
      const stored = findLabel(call.fields);
      if (!stored) return { info: { cmd: null, goodsList: [] } };
      return { info: { cmd: stored.template, goodsList: wantedOf(call.fields.id).flatMap(labelReader(call, stored)) } };
    },
  },
  downPdf: {
    right: "login",
    link: true,
    read: (call) => ({ file: preview(call), type: "image/svg+xml" }),
  },
} satisfies Module;
