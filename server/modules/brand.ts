import { dictionaryKind } from "../records/dictionary";
import { recordVerbs } from "../records/verbs";

export const brand = dictionaryKind("brand", "品牌");

export default recordVerbs(brand);
