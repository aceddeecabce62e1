import type { Named } from "../named";
import type { SettingName } from "../settings";
import type { CompanyCfg } from "../sysCfg";

/** A field of a form that companies change. */
export interface FieldCfg {
  field: string;
  /** The caption as delivered. */
  label: string;
  /** The company's own caption. */
  labelRet: string | null;
  show: number;
  mustShow: number;
}

/** Function rights that belong together. */
export interface RightGroup {
  name: string;
  tips?: string;
  /** 1: it is given with all others, and not shown. */
  isNotShowM?: number;
  /** By their codes. `isHas` "1": it is offered. */
  list: { val: string; name: string; isHas: string }[];
}
/** "1" while the user holds the code. */
export interface RightState {
  name: string;
  info: string;
}

/** `version` goes back with a save: an older screen must not undo what others have changed since. */
interface Versioned {
  version: string;
}

export interface CompanyReplies {
  "/sys_cfg/get": CompanyCfg;
  "/sys_cfg/all": { list: { name: SettingName; info: string }[] };
  /** The token lets the number be saved once. */
  "/number/get": { number: string; new_token: string };
  /** `isCanFieldsM` "1": the caller may change it. */
  "/fields_m/getCfg": { list: FieldCfg[]; isCanFieldsM: string };
  "/root/get_root": Versioned & { cfg: RightGroup[]; root: RightState[] };
  /** The records that a user is limited to, by their kind; none where he sees all. */
  "/auth/get_auth": Versioned & { info: { name: string; info: Named[] }[] };
}
