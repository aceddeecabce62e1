/*
 * Serves print templates: whether a paper type has any to offer, which ones, and the file itself.
 * It also remembers which remote template each kind of receipt uses. `paperType` interprets the
 * posted type for the first three verbs.
 */
import { billRight } from "../../contract/billRights";
import { isReceiptKind } from "../../contract/receipt/fields";
import type { Answers } from "../calls/call";
import { textOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { readCompany, saveCompany } from "../company";
import { templateFile } from "../papers/files";
import { paperType, templatesOf } from "../papers/templates";
import { Refusal } from "../refusal";

export default {
  isCanDown: { right: "login", look: ({ fields }) => ({ info: paperType(fields.type) ? "y" : "n" }) },
  getTplList: {
    right: "login",
    look: ({ fields }) => ({
      info: { list: templatesOf(paperType(fields.type)).map(({ id, name }) => ({ id, name })) },
    }),
  },
  downPdf: {
    // The right depends on the paper asked for. Two types have fixed rights, other known ones need
    // the right to open that bill, and an unknown type asks only for a login.
    right({ fields }) {
      const type = paperType(fields.type);
      if (type === "dz") return "sale_form";
      if (type === "dzNew") return "gather_form";
      return type ? billRight(type, "open") : "login";
    },
    link: true,
    read: templateFile,
  },
  setRemoteTpl: {
    right: "login",
    run(call) {
      const { db, fields } = call;
      const { module = "" } = fields;
      if (!isReceiptKind(module)) throw new Refusal("单据类别不正确");
      // All choices lie in one JSON text. It is read and spread first, so that choosing a template
      // for "sale" leaves the one for "purchase" as it was.
      const all = JSON.parse(readCompany(db).m_remote_tpl) as object;
      const chosen = { id: textOf(fields, "tplId"), name: textOf(fields, "tplName") };
      saveCompany(db, { m_remote_tpl: JSON.stringify({ ...all, [module]: chosen }) });
      writeLog(call, "修改远程打印模板");
      return { info: "设置成功" };
    },
  },
} satisfies Answers<"prints_new">;
