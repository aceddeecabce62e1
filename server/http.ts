import type { HttpBindings } from "@hono/node-server";
import { getConnInfo } from "@hono/node-server/conninfo";
import { Hono, type Context } from "hono";
import { readBody } from "./body";
import { answer } from "./calls/answer";
import type { FileAnswer } from "./calls/call";
import { verbAt } from "./calls/modules";
import type { Keys, Request, Threads } from "./calls/request";
import { findUser } from "./calls/users";
import type { Db } from "./db/database";
import { findPicture } from "./files";
import { fieldsOf, FORM, tokenIn } from "./requestFields";
import { packed } from "./pack";
import { shareCard } from "./papers/card";
import { servePages } from "./pages";
import { paperPolicy } from "./policy";
import { Refusal } from "./refusal";
import { remotePrinting } from "./remotePrinting";
import { events } from "./sockets";

const queryOf = (context: Context) => new URL(context.req.url).search.slice(1);

/** Types that a browser opens as a page on the application's own address. */
const isPage = (type: string) => type.startsWith("text/html") || type === "image/svg+xml";

function fileResponse({ file, type, name, scripts }: FileAnswer): Response {
  const headers = new Headers({ "Content-Type": type, "Cache-Control": "no-store" });
  if (isPage(type)) headers.set("Content-Security-Policy", paperPolicy(scripts));
  if (name) headers.set("Content-Disposition", `attachment; filename*=UTF-8''${encodeURIComponent(name)}`);
  return new Response(file, { headers });
}

export function createHttp(db: Db, keys: Keys, pagesDir: string, threads?: Threads) {
  const http = new Hono<{ Bindings: HttpBindings }>();
  const script = `window.SERVER_CONFIG = ${JSON.stringify(keys).replaceAll("<", "\\u003c")};`;
  const pages = servePages(pagesDir, (page) =>
    // Written into the page, the keys save the phone a round trip.
    page.replace('<script src="/config.js"></script>', () => `<script>${script}</script>`),
  );
  const pathOf = (context: Context) => context.req.path.slice("/api".length);
  const ask = (context: Context, form: Pick<Request, "body" | "type" | "isLink">) =>
    answer(db, keys, { path: pathOf(context), ...form, address: getConnInfo(context).remote.address ?? "" }, threads);

  http.use(async (context, next) => {
    await next();
    context.header("X-Content-Type-Options", "nosniff");
    context.header("Referrer-Policy", "no-referrer"); // the address of a file holds a login
  });

  http.use("/api/*", async (context, next) => {
    await next();
    context.res = await packed(context.res, context.req.header("Accept-Encoding"));
  });

  function demandUser(beginning: Buffer, type: string | undefined) {
    const token = tokenIn(beginning, type);
    // Pages from before an update put it last. Once reopened, they still have what was entered.
    if (token === undefined) throw new Refusal("内容较多，请重新打开应用后再提交");
    findUser(db, token);
  }

  http.post("/api/*", async (context) => {
    const type = context.req.header("Content-Type");
    const { most } = verbAt(pathOf(context)).verb ?? {};
    const demand = (beginning: Buffer) => demandUser(beginning, type);
    const body = await readBody(context.env.incoming, { most, demandUser: demand }).catch((error: unknown) => {
      // A long rest is never read: the connection cannot serve another call.
      context.header("Connection", "close");
      context.status(413); // a browser that could not send all takes only a fault for a reply
      throw error;
    });
    const reply = await ask(context, { body, type, isLink: false });
    return "file" in reply ? fileResponse(reply) : context.json(reply);
  });

  http.get("/api/socket", events(remotePrinting(db, keys)));

  // What opens a link takes a 200 for the file itself.
  http.get("/api/*", async (context) => {
    const reply = await ask(context, { body: Buffer.from(queryOf(context)), type: FORM, isLink: true });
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
    context.body(shareCard(fieldsOf(queryOf(context))), 200, {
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
    const { message, more } = error instanceof Refusal ? error : new Refusal("服务器出错，请稍后再试");
    if (!(error instanceof Refusal)) console.error(context.req.path, error);
    return context.req.method === "GET"
      ? context.text(message, 400)
      : context.json({ state: "error", info: message, ...more });
  });
  return http;
}
