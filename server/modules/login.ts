/*
 * Signs users in by name and password, or on a PC through a code that a phone scans. The password
 * way passes through two shared guards, one keyed by address and name, the other taking turns by
 * address. The code way runs over several requests that share `pcLogins`: the PC is shown a code
 * and keeps asking, the phone scans and then confirms or cancels, and the PC's next question
 * brings it the login. Both ways end in the same answer.
 */
import { Attempts } from "../calls/attempts";
import type { Answers } from "../calls/call";
import { textOf } from "../calls/fields";
import { isPassword } from "../calls/passwords";
import { PcLogins } from "../calls/pcLogins";
import { Turns } from "../calls/turns";
import { startLogin } from "../calls/users";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";

interface Account {
  id: number;
  name: string;
  img: string;
  type: number;
  password: string;
  fun_list: string;
  module_list: string;
}

const attempts = new Attempts();
/** So that many guesses from one place keep nobody else from signing in. */
const senders = new Turns(30);
const pcLogins = new PcLogins();

/** What a phone or a PC begins with. */
function loginOf(db: Db, { id, name, img, type, fun_list, module_list }: Account) {
  // The login is started inside a transaction of its own. `isRoot` carries the same number as
  // `userType`, not a yes or no.
  return {
    token: db.transaction(() => startLogin(db, id)),
    userId: id,
    userName: name,
    userImg: img,
    userType: type,
    isRoot: type,
    isGoodsNew: "1",
    isPrintsNew: "1",
    fun_list,
    module_list,
  };
}

export default {
  does: {
    right: "open",
    async runSlow({ fields, db, address }) {
      const username = textOf(fields, "username", { most: 50, label: "账号" }).trim();
      const password = textOf(fields, "password", { most: 100, label: "密码" });
      if (!username) throw new Refusal("请输入账号");
      if (!password) throw new Refusal("请输入密码");
      const account = await attempts.guard(`${address} ${username}`, async () => {
        const found = db.get<Account>("SELECT * FROM user WHERE user = ? AND removed = 0", username);
        // An unknown name is checked as well, against `undefined`, so it takes its turn like a
        // known one and ends in the same refusal.
        return (await senders.take(address, () => isPassword(password, found?.password))) ? found : undefined;
      });
      if (!account) throw new Refusal("账号或密码错误");
      return { info: loginOf(db, account) };
    },
  },
  /** To be asked is enough. */
  keep: { right: "login", run: () => ({ info: "" }) },
  scan: {
    right: "login",
    run({ fields, user }) {
      const code = textOf(fields, "code");
      if (fields.op === "scan") pcLogins.announce(code, user.id);
      else if (fields.op === "cfm" || fields.op === "cancel") pcLogins.answer(code, user.id, fields.op === "cfm");
      else throw new Refusal("操作类型不正确");
      return { info: "操作成功" };
    },
  },
  pcCode: { right: "open", run: ({ address }) => ({ info: pcLogins.show(address) }) },
  pcState: {
    right: "open",
    run({ db, fields }) {
      const answer = pcLogins.ask(textOf(fields, "code"), textOf(fields, "secret"));
      if (answer.state !== "confirmed") return { info: answer };
      // The account is read anew, since it may have been removed after the phone confirmed; the PC
      // is then told "ended".
      const account = db.get<Account>("SELECT * FROM user WHERE id = ? AND removed = 0", answer.user);
      return { info: account ? { state: "confirmed", login: loginOf(db, account) } : { state: "ended" } };
    },
  },
} satisfies Answers<"login">;
