/*
 * Answers the calls about staff accounts, replacing some of the usual record verbs with stricter
 * ones. Both calls that set a password hash it first and then do their writing in one transaction
 * inside `once`, so that a form sent again does not act twice. `save` holds the rules on who may
 * change whom and on names that look alike. A `type` of 1 marks the owner, and `removed` marks a
 * deleted user, whose row stays. A new password ends the account's logins, except the one named by
 * the caller's token.
 */
import { Attempts } from "../calls/attempts";
import type { Answers, Call } from "../calls/call";
import { idOf, textOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { once } from "../calls/once";
import { hashPassword, isPassword } from "../calls/passwords";
import { demandGrant } from "../calls/grants";
import { demandPasswordOf, giveFirstCodes } from "../calls/rights";
import { endLogins } from "../calls/users";
import type { Db } from "../db/database";
import { forget } from "../db/search";
import { own, reference, remark, text, type RecordKind } from "../records/kind";
import { named, namedFor } from "../records/names";
import { findRecord, recordVerbs, saveListed } from "../records/verbs";
import { Refusal } from "../refusal";

export const user: RecordKind<"user"> = {
  table: "user",
  title: "职员",
  rights: { add: "senior_add", edit: "senior_form", del: "senior_form" },
  fields: { user: text, name: text, merchant: reference, img: text, data: remark },
  search: ["user", "data"],
  row: own("id", "name", "user", "img"),
  // Deleted users are left out of the lists; `isRoot` leaves out the owner as well.
  where: ({ fields }) => [["removed = 0"], fields.isRoot === "1" && ["type <> 1"]],
  grant: "user",
};

const verbs = recordVerbs(user);

/** Of guessing the old password on a phone that was left signed in. */
const attempts = new Attempts();

/** Nobody else changes what the owner signs in with. */
function keepOwner(call: Call) {
  const found = findRecord(call, user);
  if (found.type === 1 && found.id !== call.user.id) throw new Refusal("不能操作店主账号");
  return found;
}

/** What is left of an account's name for the eye: no case, width, spaces or invisible characters. */
const visibleIn = (account: string) =>
  account
    .normalize("NFKD")
    .replaceAll(/[\s\p{Control}\p{Format}\p{Default_Ignorable_Code_Point}\u2800]/gu, "")
    .toUpperCase();

/**
 * `ｄｅｍｏ`, `de mo` and `Demo` all come down to DEMO. The comparison needs that folding, so all
 * names in use are read and compared here, not in SQL. `IS NOT` matters for a new user: with a
 * null id, `<>` would be true for no row and find no one.
 */
function demandOwnLook(db: Db, account: string, id: number | null) {
  const look = visibleIn(account);
  if (!look) throw new Refusal("请输入账号");
  const others = db.all<{ user: string }>("SELECT user FROM user WHERE removed = 0 AND id IS NOT ?", id);
  if (others.some(({ user: other }) => visibleIn(other) === look)) throw new Refusal("账号已存在");
}

/**
 * Runs inside the caller's transaction, so the checks and the writes stand or fall together.
 * `password` is already a hash, or undefined if none was typed.
 */
function save(call: Call, password: string | undefined) {
  const { db, fields } = call;
  const id = idOf(fields);
  const former = id ? keepOwner(call) : undefined;
  // Whoever sets another user's password can sign in as him, so this needs more than the right to
  // edit. His own password is exempt.
  if (id && password && id !== call.user.id) demandPasswordOf(db, call.user, id);
  const account = textOf(fields, "user", { most: 50, label: "账号" }).trim();
  // Who was named like another one before that was refused keeps his name.
  if (account !== former?.user) demandOwnLook(db, account, id);
  if (!id && !password) throw new Refusal("请输入密码");
  const merchant = idOf(fields, "merchant");
  if (merchant && !named(db, "merchant", merchant)) throw new Refusal("所选资料不存在，请重新选择");
  if (merchant) demandGrant(db, call.user, "merchant", merchant);
  const shop = Number(former?.merchant);
  // Taking someone out of a shop needs the grant for that shop, just as the new one does. A form
  // without the field moves nobody, and a new user or one without a shop has no `shop` to check.
  if (shop && fields.merchant !== undefined && merchant !== shop) demandGrant(db, call.user, "merchant", shop);
  const name = textOf(fields, "name").trim() || account;
  // Without a password the spread adds no field, so an edit leaves the stored hash alone.
  const saved = saveListed(call, user, { name, ...(password && { password }) });
  // The role counts only at creation; later edits ignore it.
  if (!id) giveFirstCodes(db, call.user, saved.id, fields.role ?? "");
  else if (password) endLogins(db, id, fields.token);
  return saved.answer;
}

export default {
  ...verbs,
  lists: { ...verbs.lists, right: ({ fields }) => (fields.isRoot === "1" ? "senior_form" : "login") },
  getInfo: {
    right: "senior_form",
    run(call) {
      const { id, user: account, name, merchant, img, data, version } = findRecord(call, user);
      // A shop that `namedFor` does not yield for this caller is shown under a general name
      // instead of failing the call.
      const shop = merchant ? (namedFor(call, "merchant", Number(merchant))?.name ?? "其他门店") : "";
      const info = { id, user: account, name, merchant: merchant ?? ("" as const), merchant_name: shop, img, data };
      return { info: { ...info, version } };
    },
  },
  save: {
    right: verbs.save.right,
    async runSlow(call) {
      const typed = textOf(call.fields, "pwd", { most: 100, label: "密码" });
      // Hashing is awaited here because the work inside the transaction is synchronous.
      const password = typed ? await hashPassword(typed) : undefined;
      return call.db.transaction(() => once(call, () => save(call, password)));
    },
  },
  del: {
    right: "senior_form",
    run(call) {
      const { id, name, type } = findRecord(call, user);
      if (type === 1) throw new Refusal("不能删除店主账号");
      if (id === call.user.id) throw new Refusal("不能删除自己的账号");
      // The row is only marked, so the account name becomes free while the id stays taken;
      // `forget` takes him out of the search.
      call.db.update("user", id, { removed: 1 });
      forget(call.db, "user", id);
      writeLog(call, `删除职员【${name}】`);
      return { info: "删除成功" };
    },
  },
  setPasswd: {
    right: "login",
    async runSlow(call) {
      const { db, fields, user: caller } = call;
      const passwordIn = (name: string) => textOf(fields, name, { most: 100, label: "密码" });
      const before = passwordIn("passOr");
      const typed = passwordIn("pass");
      const again = passwordIn("passCfm");
      if (!typed) throw new Refusal("请输入新密码");
      if (typed !== again) throw new Refusal("两次输入的新密码不一致");
      const stored = db.get<{ password: string }>("SELECT password FROM user WHERE id = ?", caller.id);
      // Guesses are counted by user id, and undefined stands for a wrong one.
      const isRight = await attempts.guard(String(caller.id), async () =>
        (await isPassword(before, stored?.password)) ? true : undefined,
      );
      // A wrong old password leaves this without a hash, but the refusal waits until inside
      // `once`. A form sent again after a lost reply carries an old password that is no longer
      // right, and must get its first answer, not a refusal.
      const password = isRight && (await hashPassword(typed));
      db.transaction(() =>
        once(call, () => {
          if (!password) throw new Refusal("原密码错误");
          db.update("user", caller.id, { password });
          endLogins(db, caller.id, fields.token);
          writeLog(call, "修改登录密码");
          return { info: "" };
        }),
      );
      return { info: "修改成功" };
    },
  },
  up: {
    right: "login",
    run({ db, fields, user: caller }) {
      const { field = "" } = fields;
      // `field` becomes a column name in the update, so nothing but these two may pass; otherwise
      // a user could write his own `type`.
      if (field !== "fun_list" && field !== "module_list") throw new Refusal("字段不存在");
      db.update("user", caller.id, { [field]: textOf(fields, "val", { most: 20_000 }) });
      return { info: "保存成功" };
    },
  },
} satisfies Answers<"user">;
