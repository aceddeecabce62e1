import type { FieldsModule } from "../bills";
import type { Named } from "../named";
import type { CompanyReplies } from "./company";
import type { GoodsReplies } from "./goods";
import type { HomeReplies } from "./home";

/**
 * What screens draw their first rows by. A phone remembers it from its last time; one that has just signed in gets it
 * with the login, each as its own path answers it.
 */
export interface FirstAnswers extends Record<`fields-${FieldsModule}`, CompanyReplies["/fields_m/getCfg"]> {
  warehouses: Named[];
  grades: GoodsReplies["/goods/getGradeInfo"];
  tutorials: HomeReplies["/index/getVideo"];
}

/** What a phone or a PC begins with. */
export interface Login {
  token: string;
  userId: number;
  userName: string;
  userImg: string;
  /** 1: the owner, as in `isRoot`. */
  userType: number;
  isRoot: number;
  isGoodsNew: string;
  isPrintsNew: string;
  /** The user's arrangement of the home page, as JSON. */
  fun_list: string;
  /** Names of switches, with commas between them. */
  module_list: string;
}

export interface PcCode {
  code: string;
  /** Fetches the login; only the browser that shows the code knows it. */
  secret: string;
}
type PcState = { state: "shown" | "announced" | "ended" } | { state: "confirmed"; login: Login };

export interface LoginReplies {
  "/login/does": Login;
  "/login/pcCode": PcCode;
  "/login/pcState": PcState;
  /** What the user may do. An older server sends no `first`. */
  "/app/getRoot": { rootList: { name: string }[]; first?: FirstAnswers };
  /** By which a shared statement's file is fetched without a login. */
  "/share/getToken": { token: string };
}
