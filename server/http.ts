import { getConnInfo } from "@hono/node-server/conninfo";
import { Hono, type Context } from "hono";
import { bodyLimit } from "hono/body-limit";
import type { ServerReply } from "../contract/call";
import { MOST_PICTURE_BYTES } from "../contract/picture";
import { answer, type Keys, type Read } from "./calls/answer";
import type { Call, FileAnswer } from "./calls/call";
import type { Db } from "./db/database";
import { findPicture } from "./files";
import { packed, unpack } from "./pack";
import { shareCard } from "./papers/card";
import { servePages } from "./pages";
import { paperPolicy } from "./policy";

const MOST_BYTES = 2 * 1024 * 1024;
/** 1,000 items in four units, each with all its prices, take four. */
const MOST_GOODS_BYTES = 8 * 1024 * 1024;
/** A count of 3,000 goods, with all that its screens need to show it again. */
const MOST_COUNT_BYTES = 32 * 1024 * 1024;
/** A picture, its thumbnail and the fields around them. */
const MOST_UPLOAD_BYTES = MOST_PICTURE_BYTES + MOST_BYTES;
const FORM = "application/x-www-form-urlencoded";

const refuse = (context: Context, info: string) => context.json({ state: "error", info } satisfies ServerReply);

/** The rest of the body is never read, so the connection cannot serve another call. */
function refuseLarge(context: Context) {
  context.header("Connection", "close");
  return refuse(context, "提交的内容过大");
}

/** Types that a browser opens as a page on the application's own address. */
const isPage = (type: string) => type.startsWith("text/html") || type === "image/svg+xml";

function fileResponse({ file, type, name, scripts }: FileAnswer): Response {
  const headers = new Headers({ "Content-Type": type, "Cache-Control": "no-store" });
  if (isPage(type)) headers.set("Content-Security-Policy", paperPolicy(scripts));
  if (name) headers.set("Content-Disposition", `attachment; filename*=UTF-8''${encodeURIComponent(name)}`);
  return new Response(file, { headers });
}

export function createHttp(db: Db, keys: Keys, pagesDir: string, read?: Read) {
  const http = new Hono();
  const script = `window.SERVER_CONFIG = ${JSON.stringify(keys).replaceAll("<", "\\u003c")};`;
  const pages = servePages(pagesDir, (page) =>
    // Written into the page, the keys save the phone a round trip.
    page.replace('<script src="/config.js"></script>', () => `<script>${script}</script>`),
  );
  const ask = (context: Context, form: Iterable<[string, string]>, isLink: boolean, files?: Call["files"]) =>
    answer(
      db,
      keys,
      {
        path: context.req.path.slice("/api".length),
        fields: Object.fromEntries(form),
        files,
        address: getConnInfo(context).remote.address ?? "",
        isLink,
      },
      read,
    );

  http.use(async (context, next) => {
    await next();
    context.header("X-Content-Type-Options", "nosniff");
    context.header("Referrer-Policy", "no-referrer"); // the address of a file holds a login
  });

  http.use("/api/*", async (context, next) => {
    await next();
    context.res = await packed(context.res, context.req.header("Accept-Encoding"));
  });

  const limited = (maxSize: number) => bodyLimit({ maxSize, onError: refuseLarge });
  http.post("/api/uploads/*", limited(MOST_UPLOAD_BYTES), async (context) => {
    const form = await context.req.formData().catch(() => undefined);
    if (!form) return refuse(context, "请求格式不正确");
    const fields: [string, string][] = [];
    const files: NonNullable<Call["files"]> = {};
    for (const [name, value] of form) {
      if (typeof value === "string") fields.push([name, value]);
      else files[name] = new Uint8Array(await value.arrayBuffer());
    }
    const reply = await ask(context, fields, false, files);
    return "file" in reply ? fileResponse(reply) : context.json(reply);
  });

  const answerForm = (most: number) => async (context: Context) => {
    if (!context.req.header("Content-Type")?.startsWith(FORM)) return refuse(context, "请求格式不正确");
    const isPacked = context.req.header("Content-Encoding") === "gzip";
    const form = isPacked
      ? await unpack(await context.req.arrayBuffer(), most).then(String, () => undefined)
      : await context.req.text();
    if (form === undefined) return refuseLarge(context);
    const reply = await ask(context, new URLSearchParams(form), false);
    return "file" in reply ? fileResponse(reply) : context.json(reply);
  };
  http.post("/api/goods/save", limited(MOST_GOODS_BYTES), answerForm(MOST_GOODS_BYTES));
  http.post("/api/room_check/save", limited(MOST_COUNT_BYTES), answerForm(MOST_COUNT_BYTES));
  http.post("/api/*", limited(MOST_BYTES), answerForm(MOST_BYTES));

  // What opens a link takes a 200 for the file itself.
  http.get("/api/*", async (context) => {
    const reply = await ask(context, new URL(context.req.url).searchParams, true);
    if ("file" in reply) return fileResponse(reply);
    return reply.state === "success" ? context.json(reply) : context.text(String(reply.info), 400);
  });

  http.get("/config.js", (context) =>
    context.body(`${script}\n`, 200, {
      "Content-Type": "text/javascript; charset=utf-8",
      "Cache-Control": "no-store",
      "Cross-Origin-Resource-Policy": "same-origin",
    }),
  );

  // Messaging apps fetch the picture of a card without any login.
  http.get("/index/shares_img/index", (context) =>
    context.body(shareCard(new URL(context.req.url).searchParams), 200, {
      "Content-Type": "image/svg+xml",
      "Content-Security-Policy": paperPolicy(),
    }),
  );

  http.get("/files/*", async (context) => {
    const found = await findPicture(db.folder, context.req.path);
    if (!found) return context.notFound();
    return context.body(found.picture, 200, {
      "Content-Type": found.type,
      "Cache-Control": "private, max-age=31536000, immutable",
    });
  });

  // Short enough to be typed on a PC.
  http.get("/pc", (context) => context.redirect("/#/pagesBase/login/pc"));

  http.get("*", async (context) => {
    const page = await pages(context.req.path, context.req.raw.headers);
    return page ?? context.notFound();
  });

  http.onError((error, context) => {
    console.error(context.req.path, error);
    return refuse(context, "服务器出错，请稍后再试");
  });
  return http;
}
