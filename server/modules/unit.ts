import { dictionaryKind } from "../records/dictionary";
import { recordVerbs } from "../records/verbs";

export const unit = dictionaryKind("unit", "单位");

export default recordVerbs(unit);
