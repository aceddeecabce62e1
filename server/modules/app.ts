/*
 * Answers what the application asks about itself: updates, articles, rights, stored requests, its
 * log and the deletion of an account. Updates and articles are open to anybody, the rest needs a
 * login. Offers are read from the data folder at each request, whereas the articles are loaded
 * with the program.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Offer } from "../../contract/replies/application";
import { isOn } from "../../contract/sysCfg";
import type { Answers } from "../calls/call";
import { now, textOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { isStored } from "../calls/once";
import { readCompany } from "../company";
import { forget } from "../db/search";
import { firstAnswers } from "../firstAnswers";
import { Refusal } from "../refusal";

const KEPT_LOGS = 1000;

/**
 * The texts are held in memory under their relative paths, which serve as keys below.
 */
const articles = import.meta.glob<string>("../articles/*.html", { query: "?raw", import: "default", eager: true });

type LaidOffer = Offer["info"] & Pick<Offer, "type">;

/** To show an update, its offer is laid beside the company's data; without one there is none. */
function readOffer(folder: string): LaidOffer | undefined {
  // Read anew each time, so an offer can be laid down or taken away without a restart.
  const file = join(folder, "update.json");
  return existsSync(file) ? (JSON.parse(readFileSync(file, "utf8")) as LaidOffer) : undefined;
}

export default {
  checkUpdate: {
    right: "open",
    look({ db, fields }) {
      const offer = readOffer(db.folder);
      if (!offer) return { info: { isNeedUpdate: 0 } };
      const { type, ...info } = offer;
      // Packages of type wgt have a version of their own. Versions are only tested for being
      // equal, so 1.0.1 is also offered to whoever has 1.0.2.
      const installed = type === "wgt" ? fields.wgtVersion : fields.version;
      return { info: info.version === installed ? { isNeedUpdate: 0 } : { isNeedUpdate: 1, type, info } };
    },
  },
  getArticle: {
    right: "open",
    look({ fields }) {
      const file = `../articles/${fields.name}.html`;
      // The name only selects a key and opens no file. Checking for own keys keeps out names that
      // every object inherits.
      if (!Object.hasOwn(articles, file)) throw new Refusal("文章不存在");
      return { info: { content: Buffer.from(articles[file]!).toString("base64") } };
    },
  },
  getRoot: {
    right: "login",
    look: (call) => ({ info: { rootList: [...call.user.codes].map((name) => ({ name })), first: firstAnswers(call) } }),
  },
  isStored: {
    right: "login",
    look: (call) => ({ info: { isStored: isStored(call, textOf(call.fields, "key")) } }),
  },
  recordLog: {
    right: "login",
    run({ db, user, fields }) {
      const content = (fields.content ?? "").slice(0, 2000);
      const id = db.insert("client_log", { user: user.id, content, time: now() });
      // Each new entry pushes out the oldest: after id 1500 all up to 500 are deleted, and 501 to
      // 1500 remain.
      db.run("DELETE FROM client_log WHERE id <= ?", id - KEPT_LOGS);
      return { info: "" };
    },
  },
  unSub: {
    right: "login",
    run(call) {
      const { db, user } = call;
      const features: Record<string, string> = readCompany(db);
      if (!isOn(features.isCanUnsub)) throw new Refusal("该功能未开放");
      // Counts only accounts not yet removed. Both refusals come before the first write, so a
      // refused call changes nothing.
      if (user.isOwner && db.get("SELECT 1 FROM user WHERE removed = 0 AND id <> ?", user.id)) {
        throw new Refusal("请先删除其他职员账号");
      }
      // The row is only marked, so what refers to the user by id still finds it. The search entry
      // is dropped separately.
      db.update("user", user.id, { removed: 1 });
      forget(db, "user", user.id);
      writeLog(call, `注销账号【${user.name}】`);
      return { info: "注销成功" };
    },
  },
} satisfies Answers<"app">;
