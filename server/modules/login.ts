import { Attempts } from "../calls/attempts";
import type { Module } from "../calls/call";
import { textOf } from "../calls/fields";
import { isPassword } from "../calls/passwords";
import { startLogin } from "../calls/users";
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
        return (await isPassword(password, found?.password)) ? found : undefined;
      });
      if (!account) throw new Refusal("账号或密码错误");
      const { id, name, img, type, fun_list, module_list } = account;
      return {
        info: {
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
        },
      };
    },
  },
} satisfies Module;
