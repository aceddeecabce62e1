import { billKinds, type PageModule } from "../../contract/bills";
import { isReceiptKind } from "../../contract/receipt/fields";
import type { Module } from "../calls/call";
import { textOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { readCompany, saveCompany } from "../company";
import { Refusal } from "../refusal";

/** Named by its screens or by its paths. */
const kindNamed = (type = "") =>
  (Object.keys(billKinds) as PageModule[]).find((kind) => kind === type || billKinds[kind].serverModule === type);

export default {
  getTplList: {
    right: "login",
    read({ fields }) {
      const kind = kindNamed(fields.type);
      return { info: { list: kind ? [{ id: "1", name: `${billKinds[kind].title}标准模板` }] : [] } };
    },
  },
  setRemoteTpl: {
    right: "login",
    run(call) {
      const { db, fields } = call;
      const { module = "" } = fields;
      if (!isReceiptKind(module)) throw new Refusal("单据类别不正确");
      const all = JSON.parse(readCompany(db).m_remote_tpl) as object;
      const chosen = { id: textOf(fields, "tplId"), name: textOf(fields, "tplName") };
      saveCompany(db, { m_remote_tpl: JSON.stringify({ ...all, [module]: chosen }) });
      writeLog(call, "修改远程打印模板");
      return { info: "设置成功" };
    },
  },
} satisfies Module;
