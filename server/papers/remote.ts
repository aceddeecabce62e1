import { randomBytes } from "node:crypto";
import { billFacts, type BillKind } from "../../contract/bills";
import type { Call, Fields, FileAnswer } from "../calls/call";
import { readCompany } from "../company";
import { Refusal } from "../refusal";
import { layOut } from "./layout";
import { pageOf, sheetOf } from "./files";
import { svg } from "./svg";
import { findTemplate, paperType } from "./templates";

const LIFE = 5 * 60_000;
/** `until` is no time of day: that may be set. */
const asked = new Map<string, { user: number; until: number }>();

/** A text that opens the page once, as the user who asked for it. */
export function remoteText(user: number): string {
  for (const [text, { until }] of asked) if (until < performance.now()) asked.delete(text);
  const text = randomBytes(18).toString("base64url");
  asked.set(text, { user, until: performance.now() + LIFE });
  return text;
}

const look = `body{margin:0;background:#f1f3f6;font-family:sans-serif;text-align:center}
svg{display:block;width:min(100%,800px);height:auto;margin:0 auto 12px;background:#fff}
nav{position:sticky;bottom:0;display:flex;gap:12px;justify-content:center;padding:12px;background:#fff}
button{height:44px;padding:0 28px;border:0;border-radius:22px;background:#1268d8;color:#fff;font-size:16px}
button+button{background:#f1f3f6;color:#222}@media print{nav{display:none}svg{width:100%;margin:0;break-after:page}}`;

const script = `const [print, close] = document.querySelectorAll("button");
print.onclick = () => window.print();
close.onclick = () => parent.postMessage([{ type: "BehaviorVerification" }], location.origin);`;

/** Who has asked for the text: what he may see is known when the page is fetched. */
export function remoteAsker({ str = "" }: Fields): number {
  const found = asked.get(str);
  asked.delete(str);
  if (!found || found.until < performance.now()) throw new Refusal("页面已失效，请重新打开");
  return found.user;
}

/** A page that prints the bill through whatever the phone prints with, and closes at its own word. */
export function remotePage(call: Call): FileAnswer {
  const { id = "", type = "sale" } = call.fields;
  const kind = paperType(type);
  if (!kind || kind === "dz" || kind === "dzNew") throw new Refusal("单据类型不存在");
  const chosen = JSON.parse(readCompany(call.db).m_remote_tpl) as Partial<Record<string, { id: string }>>;
  const { style } = findTemplate(kind, chosen[kind]?.id)!;
  const pages = layOut(sheetOf(call, kind, id, style), pageOf(call.db));
  const title = billFacts(kind satisfies BillKind).title;
  return {
    type: "text/html; charset=utf-8",
    file: `<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title}</title><style>${look}</style><body>${pages.map(svg).join("")}
<nav><button>打印</button><button>完成</button></nav><script>${script}</script></body></html>`,
    scripts: [script],
  };
}
